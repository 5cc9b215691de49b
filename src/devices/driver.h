#pragma once

#include <functional>
#include <string>

#include "devices/display_commands.h"

namespace quor {
class Stream;
class WorkProgress;
} // namespace quor

namespace Display {

struct FirmwareFileInfo;

/// All operations of a display, over an open link. The functions block, and throw an Error if they fail. If
/// one fails half way, the link can't be used any more.
///
/// The functions update the driver's WorkProgress, and throw a quor::OperationAbortedException if it is
/// cancelled. The WorkProgress must outlive the driver.
class Driver {
  public:
    Driver(const Driver&) = delete;
    Driver& operator=(const Driver&) = delete;
    virtual ~Driver() = default;

    // These functions change the display. Streams are sent from their current position on. Only
    // `waitUntilReady` finds out if the display has accepted the change.

    void programLocalTime();
    void eraseLogger();
    void eraseSourceSetup();
    void uploadSetupBinary(quor::Stream& image) { upload(Opcode::SetupImage, image); }
    void uploadFirmware(const FirmwareFileInfo& file, quor::Stream& firmware);
    void programModelProcessor(quor::Stream& firmware) { upload(Opcode::ModelFirmware, firmware); }
    void eraseModelProcessor();
    void uploadSourceSetup(quor::Stream& setup) { upload(Opcode::SourceSetup, setup); }
    void uploadLogSetup(quor::Stream& setup) { upload(Opcode::LogSetup, setup); }
    void programTrackDb(quor::Stream& database) { upload(Opcode::TrackDatabase, database); }
    virtual void waitUntilReady() = 0;

    // These functions read from the display.

    virtual DeviceInfo readDeviceInfo() = 0;
    /// If false, the functions below aren't supported.
    virtual bool canAnswer() const = 0;
    virtual std::string getBootCodeVersion() = 0;
    /// True if the display holds logged data.
    virtual bool logDataCheck() = 0;
    /// These two functions fail with `NoData` if the display has no such data.
    void downloadSourceSetup(quor::Stream& setup) { download(Opcode::ReadSourceSetup, setup); }
    void readTrackDb(quor::Stream& database) { download(Opcode::ReadTrackDatabase, database); }

  protected:
    explicit Driver(quor::WorkProgress& progress) : progress(progress) {}

    /// Sends a command and its payload. The command already holds the length of the payload.
    virtual void send(const Command& command, quor::Stream& payload) = 0;
    virtual void download(Opcode request, quor::Stream& target) = 0;

    /// Calls `take` with each block of the payload. Between the blocks, it updates the progress and can be
    /// cancelled.
    void forEachBlock(quor::Stream& payload, const std::function<void(std::string_view)>& take);

    static constexpr uint32_t blockSize = 64 << 10;
    quor::WorkProgress& progress;

  private:
    void upload(Opcode opcode, quor::Stream& payload);
    void order(const Command& command);
};

} // namespace Display
