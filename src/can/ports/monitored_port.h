#pragma once

#include <memory>
#include <mutex>

#include "can/ports/capture_record.h"
#include "can/ports/port_clock.h"
#include "framework/base/guarded_object.h"
#include "framework/base/string.h"

namespace quor {

namespace qcap {
class Sink;
}

/// The base of all ports, to CAN buses and to displays. A port reports all that passes through it to its
/// sink, if it has one.
class MonitoredPort : public RefCountedGuardedObject {
  public:
    /// Null takes the sink away. Records of frames and data get the tag. Any thread may call it at any time.
    void attachSink(std::shared_ptr<qcap::Sink> sink, uint16_t tag = 0);

    /// Why the last attempt to open the port has failed, as a sentence for the user. Empty when it hasn't, or
    /// when its result says all that is known.
    const String& openFailure() const { return failure; }

  protected:
    enum class Direction { Sent, Received };
    using Header = qcap::RecordHead::Header;

    void logText(const String& text, bool isProblem = false);
    void recordData(Direction direction, qcap::Bytes data, const Header& header = {});
    void recordError(Direction direction, const Header& header = {});
    void setOpenFailure(const String& reason) { failure = reason; }

  private:
    void record(qcap::RecordKind kind, qcap::Bytes data, const Header& header);

    const PortClock clock;
    std::mutex sinkLock;
    std::shared_ptr<qcap::Sink> sink;
    uint16_t tag = 0;
    String failure;
};

} // namespace quor
