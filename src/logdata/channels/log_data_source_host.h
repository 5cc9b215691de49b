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

/// The interface that a data source has to its owner. Any thread may call a host, even while the thread reads
/// a channel. So a host only takes note of a notification, and returns.
class LogDataSourceHost : public MathInfoProvider {
  public:
    /// Called after channels were added or removed, or when some have to be compiled.
    virtual void notifyChannelsChanged() = 0;
    virtual void notifyChannelChanged(LogChannel& channel) = 0;
    virtual void notifyBaseUnitsChanged() = 0;
    virtual void notifyLimitsChanged() = 0;
    virtual void notifyPeakDataChanged(LogChannel& channel) = 0;

    virtual std::shared_ptr<const MathInfo> currentMathInfo() const { return getMathInfo(); }
    /// May be null.
    virtual std::shared_ptr<const LogDataLapInfo> lapInfo() const = 0;
    virtual quor::String path() const = 0;
    /// Returns the ECU definition that belongs to a log; null if there is none. Call this on a worker thread:
    /// it waits while the UI thread looks for the definition. Throws a quor::OperationAbortedException if the
    /// host is closed meanwhile.
    virtual quor::RefCountedGuardedPtr<quorcom::Qin> threadOpenQin(const quorcom::EcuIdentity& identity) = 0;
};

} // namespace qtr
