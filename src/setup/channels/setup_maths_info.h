#pragma once

#include <memory>

#include "framework/base/guarded_object.h"
#include "maths/math_info.h"

class Setup;

/// Tells the maths language what a setup's scripts may name. Whoever uses it outlives neither the setup nor
/// this.
class SetupMathInfo final : public qtr::MathInfoProvider, public quor::GuardedObject {
  public:
    explicit SetupMathInfo(Setup& setup);

    std::shared_ptr<const qtr::MathInfo> getMathInfo() const override;

  private:
    Setup& setup;
};
