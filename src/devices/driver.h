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

/// All that a display can be asked, over an open link. Calls block, and throw an Error when they fail; the
/// link is of no use after one that has failed half way.
///
/// A driver has a WorkProgress, which outlives it. It tells there how far each call is, and throws a
/// quor::OperationAbortedException once that is cancelled.
class Driver {
  public:
    Driver(const Driver&) = delete;
    Driver& operator=(const Driver&) = delete;
    virtual ~Driver() = default;

    // What changes the display. Streams are sent from their position on. Only `waitUntilReady` tells whether
    // the display has taken it.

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

    // What it answers

    virtual DeviceInfo readDeviceInfo() = 0;
    /// Without that, all the following ones are not supported.
    virtual bool canAnswer() const = 0;
    virtual std::string getBootCodeVersion() = 0;
    /// Whether it holds logged data.
    virtual bool logDataCheck() = 0;
    /// Both fail with `NoData` when it holds none.
    void downloadSourceSetup(quor::Stream& setup) { download(Opcode::ReadSourceSetup, setup); }
    void readTrackDb(quor::Stream& database) { download(Opcode::ReadTrackDatabase, database); }

  protected:
    explicit Driver(quor::WorkProgress& progress) : progress(progress) {}

    /// The payload has as many bytes left as the command says.
    virtual void send(const Command& command, quor::Stream& payload) = 0;
    virtual void download(Opcode request, quor::Stream& target) = 0;

    /// Hands the payload over in blocks, between which it tells the progress and may be cancelled.
    void forEachBlock(quor::Stream& payload, const std::function<void(std::string_view)>& take);

    static constexpr uint32_t blockSize = 64 << 10;
    quor::WorkProgress& progress;

  private:
    void upload(Opcode opcode, quor::Stream& payload);
    void order(const Command& command);
};

} // namespace Display
