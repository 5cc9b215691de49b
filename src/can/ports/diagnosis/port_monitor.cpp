#include "can/ports/diagnosis/port_monitor.h"

#include "can/ports/diagnosis/capture_logger.h"

namespace quor {

using qcap::RecordKind;

void PortMonitor::attachSink(std::shared_ptr<qcap::Sink> newSink, uint16_t newTag) {
    const std::scoped_lock locked(sinkLock);
    sink.swap(newSink);
    tag = newTag;
}

void PortMonitor::recordText(const String& text, bool isProblem) {
    const std::string utf8 = text.toUtf8();
    record(isProblem ? RecordKind::Error : RecordKind::Note,
           {reinterpret_cast<const uint8_t*>(utf8.data()), utf8.size()}, {});
}

void PortMonitor::recordData(Direction direction, qcap::Bytes data, const Header& header) {
    record(direction == Direction::Sent ? RecordKind::Sent : RecordKind::Received, data, header);
}

void PortMonitor::recordError(Direction direction, const Header& header) {
    constexpr uint8_t text[] = {'E', 'R', 'R', 'O', 'R'};
    record(direction == Direction::Sent ? RecordKind::SendError : RecordKind::ReceiveError, text, header);
}

void PortMonitor::record(RecordKind kind, qcap::Bytes data, const Header& header) {
    std::unique_lock locked(sinkLock);
    if (!sink) return;
    const auto receiver = sink;
    const bool isText = kind != RecordKind::Sent && kind != RecordKind::Received;
    const qcap::RecordHead head{clock.microseconds(), kind, isText ? qcap::textTag : tag, header};
    locked.unlock();
    receiver->write(head, {&data, 1});
}

} // namespace quor
