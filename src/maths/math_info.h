#pragma once

#include <memory>
#include <vector>

#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "framework/units/unit_system.h"
#include "maths/math_constant.h"
#include "maths/math_function_model.h"

namespace qtr {

/// The names that a script can use. Don't change them once they are shared.
struct MathInfo {
    struct Channel {
        quor::String name;
        quor::units::UnitID units;
    };

    std::vector<Channel> channels;
    std::vector<MathConstant> constants;
    std::shared_ptr<const MathFunctionModel> functions;
    std::shared_ptr<const quor::units::UnitSystem> units;
};

/// Provides the names that scripts can use at present.
class MathInfoProvider {
  public:
    virtual ~MathInfoProvider() = default;

    /// May be null.
    virtual std::shared_ptr<const MathInfo> getMathInfo() const = 0;

    /// Emitted in the UI thread.
    const quor::Signal<> mathInfoChanged;
};

} // namespace qtr
