#pragma once

#include <condition_variable>
#include <memory>
#include <mutex>

#include "can/ports/capture_record.h"
#include "framework/services/thread.h"

namespace quor::qcap {

class File;

/// Where a port reports what it sends and receives, from whatever thread drives it.
class Sink {
  public:
    Sink() = default;
    Sink(const Sink&) = delete;
    virtual ~Sink() = default;

    virtual bool isRunning() const = 0;
    virtual void write(const RecordHead& head, std::span<const Bytes> pieces) = 0;
};

/// Moves what ports report into a capture, on a thread of its own, so that they never wait for the disk.
class Logger final : public Sink, private Thread {
  public:
    /// Runs at once. Without a capture it keeps nothing.
    explicit Logger(std::shared_ptr<File> capture);
    ~Logger() override;

    bool isRunning() const override { return Thread::isRunning(); }
    void write(const RecordHead& head, std::span<const Bytes> pieces) override;
    /// Returns once all that was written before is in the capture.
    using Thread::stop;

  private:
    void run() override;
    void wake() override;

    const std::shared_ptr<File> capture;
    std::mutex lock;
    std::condition_variable changed;
    std::vector<uint8_t> pending;
};

} // namespace quor::qcap
