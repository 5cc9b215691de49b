#pragma once

#include <condition_variable>
#include <memory>
#include <mutex>

#include "can/ports/capture_record.h"
#include "framework/services/thread.h"

namespace quor::qcap {

class File;

/// Receives reports of what a port sends and receives. The port may call it from any thread.
class Sink {
  public:
    Sink() = default;
    Sink(const Sink&) = delete;
    virtual ~Sink() = default;

    virtual bool isRunning() const = 0;
    virtual void write(const RecordHead& head, std::span<const Bytes> pieces) = 0;
};

/// Writes the reports of ports into a capture. It does so on a thread of its own, so that the ports never
/// wait for the disk.
class Logger final : public Sink, private Thread {
  public:
    /// Starts the thread. Without a capture, all reports are dropped.
    explicit Logger(std::shared_ptr<File> capture);
    ~Logger() override;

    bool isRunning() const override { return Thread::isRunning(); }
    void write(const RecordHead& head, std::span<const Bytes> pieces) override;
    /// Stops the thread, after all earlier reports have been written into the capture.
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
