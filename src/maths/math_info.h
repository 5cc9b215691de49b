#pragma once

#include <memory>
#include <vector>

#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "framework/units/unit_system.h"
#include "maths/math_constant.h"
#include "maths/math_function_model.h"

namespace qtr {

/// What a script may name. Nobody changes it once others have it.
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

/// Knows what scripts may name at present.
class MathInfoProvider {
  public:
    virtual ~MathInfoProvider() = default;

    /// May be null.
    virtual std::shared_ptr<const MathInfo> getMathInfo() const = 0;

    /// Comes on the UI thread.
    const quor::Signal<> mathInfoChanged;
};

} // namespace qtr
