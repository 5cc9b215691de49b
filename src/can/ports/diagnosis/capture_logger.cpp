#include "can/ports/diagnosis/capture_logger.h"

#include "can/ports/capture_file.h"
#include "framework/base/exception.h"
#include "platform/thread_name.h"

namespace quor::qcap {

Logger::Logger(std::shared_ptr<File> capture) : capture(std::move(capture)) {
    start();
}

Logger::~Logger() {
    stop();
}

void Logger::write(const RecordHead& head, std::span<const Bytes> pieces) {
    const std::scoped_lock locked(lock);
    if (!capture || !isRunning()) return;
    appendCaptureRecord(pending, head, pieces);
    changed.notify_one();
}

void Logger::run() {
    platform::setCurrentThreadName("qcap::Logger");
    for (std::vector<uint8_t> taken;; taken.clear()) {
        {
            std::unique_lock locked(lock);
            changed.wait(locked, [this] { return !pending.empty() || !isRunning(); });
            if (pending.empty()) return;
            taken.swap(pending);
        }
        try {
            capture->append(taken);
        } catch (const Exception&) {
            // The exception is in the log, and the ports go on.
        }
    }
}

void Logger::wake() {
    const std::scoped_lock locked(lock);
    changed.notify_one();
}

} // namespace quor::qcap
