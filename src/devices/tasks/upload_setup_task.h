#pragma once

#include "devices/tasks/task.h"
#include "devices/upload_setup_options.h"

namespace quor {
class ScratchFile;
class Stream;
} // namespace quor

namespace Display {

/// Uploads a setup to a display. Nothing on the display is erased until the setup has been exported and the
/// user has answered all questions.
class UploadSetupTask final : public Task {
  public:
    /// If `options` has no file name, copies the open setup with its unsaved changes. Throws a
    /// quor::Exception if that fails.
    UploadSetupTask(const TaskParams& params, UploadSetupOptions options);
    ~UploadSetupTask() override;

  private:
    /// The data to send. Empty parts aren't sent.
    struct Payloads {
        std::string image;
        std::string source = {};
        std::string logSetup = {};
    };

    /// The change that stays incomplete if the upload ends now.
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
    std::unique_ptr<quor::ScratchFile> copy; // a copy of the open setup, until it is read
    quor::String openFile;                   // the path of the open setup; empty if it has none
    Reached reached = Reached::Nothing;      // belongs to the device thread until the task has ended
};

} // namespace Display
