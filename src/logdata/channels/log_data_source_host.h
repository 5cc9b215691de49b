#pragma once

#include <memory>

#include "framework/base/guarded_object.h"
#include "maths/math_info.h"

namespace quorcom {
class EcuIdentity;
class Qin;
} // namespace quorcom

namespace qtr {

class LogChannel;
struct LogDataLapInfo;

/// What a data source asks of its owner, and tells it. Any thread may call, also while it reads a channel: a
/// host notes the news and returns.
class LogDataSourceHost : public MathInfoProvider {
  public:
    /// Channels have come or gone, or wait to be compiled.
    virtual void notifyChannelsChanged() = 0;
    virtual void notifyChannelChanged(LogChannel& channel) = 0;
    virtual void notifyBaseUnitsChanged() = 0;
    virtual void notifyLimitsChanged() = 0;
    virtual void notifyPeakDataChanged(LogChannel& channel) = 0;

    /// What it has at hand, or else what `getMathInfo` makes.
    virtual std::shared_ptr<const MathInfo> currentMathInfo() const { return getMathInfo(); }
    /// May be null.
    virtual std::shared_ptr<const LogDataLapInfo> lapInfo() const = 0;
    virtual quor::String path() const = 0;
    /// The definition that belongs to a log; null where nobody has it. The UI thread looks it up while the
    /// caller, a worker, waits. Throws a quor::OperationAbortedException when the host ends meanwhile.
    virtual quor::RefCountedGuardedPtr<quorcom::Qin> threadOpenQin(const quorcom::EcuIdentity& identity) = 0;
};

} // namespace qtr
