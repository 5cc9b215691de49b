#pragma once

#include <memory>

#include "framework/base/guarded_object.h"
#include "maths/math_info.h"

class Setup;

/// Provides the names that maths scripts of a setup can use. Must not be used after the setup is destroyed.
class SetupMathInfo final : public qtr::MathInfoProvider, public quor::GuardedObject {
  public:
    explicit SetupMathInfo(Setup& setup);

    std::shared_ptr<const qtr::MathInfo> getMathInfo() const override;

  private:
    Setup& setup;
};
