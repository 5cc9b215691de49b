#pragma once

#include "devices/tasks/task.h"
#include "devices/upload_setup_options.h"

namespace quor {
class ScratchFile;
class Stream;
} // namespace quor

namespace Display {

/// Brings a setup into a display. Nothing is erased there before the setup is exported and the user has
/// answered all questions.
class UploadSetupTask final : public Task {
  public:
    /// Without a file's name it copies the task's setup as it is now, saved or not. Throws a quor::Exception
    /// when that fails.
    UploadSetupTask(const TaskParams& params, UploadSetupOptions options);
    ~UploadSetupTask() override;

  private:
    /// What is empty isn't sent.
    struct Payloads {
        std::string image;
        std::string source = {};
        std::string logSetup = {};
    };

    /// How far the display has changed.
    enum class Reached { Nothing, Firmware, Erasure, Setup };

    void runOperation() override;
    void tellWhatIsLeft() override;
    Payloads prepareSetup(DeviceInfo& display);
    Payloads prepareRawSetup(DeviceInfo& display);
    void checkDisplayType(const DeviceInfo& display, uint16_t setupType);
    void updateFirmware(DeviceInfo& display);
    void checkMemory(const DeviceInfo& display, uint64_t needed);
    void eraseOldContents();
    void send(const char* what, const std::string& bytes, void (Driver::*upload)(quor::Stream&));

    const UploadSetupOptions options;
    std::unique_ptr<quor::ScratchFile> copy; // of the open setup, until it is read
    quor::String openFile;                   // of the open setup; empty while it has none
    Reached reached = Reached::Nothing;      // the worker's, until it has finished
};

} // namespace Display
