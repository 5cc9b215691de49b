#pragma once

#include <memory>
#include <mutex>

#include "can/ports/capture_record.h"
#include "can/ports/diagnosis/port_clock.h"
#include "framework/base/string.h"

namespace quor {

namespace qcap {
class Sink;
}

/// Reports to a sink what a port sends and receives. Does nothing without a sink.
class PortMonitor {
  public:
    /// Sets the sink; null removes it. Records of data get the tag. Any thread may call this.
    void attachSink(std::shared_ptr<qcap::Sink> sink, uint16_t tag = 0);

  protected:
    enum class Direction { Sent, Received };
    using Header = qcap::RecordHead::Header;

    void recordText(const String& text, bool isProblem);
    void recordData(Direction direction, qcap::Bytes data, const Header& header = {});
    void recordError(Direction direction, const Header& header = {});

  private:
    void record(qcap::RecordKind kind, qcap::Bytes data, const Header& header);

    const PortClock clock;
    std::mutex sinkLock;
    std::shared_ptr<qcap::Sink> sink;
    uint16_t tag = 0;
};

} // namespace quor
