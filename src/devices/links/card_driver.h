#pragma once

#include <optional>

#include "devices/driver.h"
#include "framework/base/string.h"

namespace Display {

/// Writes to the memory card of a display. The card is recognised by the record that the display has left on
/// it. Each command becomes a file that the display reads later. The card may be removed as soon as a
/// function returns.
class CardDriver final : public Driver {
  public:
    /// Throws an Error if the card has been removed.
    CardDriver(const quor::String& folder, quor::WorkProgress& progress);

    /// Returns the display's record; nothing if the folder isn't a display's card.
    static std::optional<DeviceInfo> findRecord(const quor::String& folder);

    void waitUntilReady() override {}
    DeviceInfo readDeviceInfo() override;
    bool canAnswer() const override { return false; }
    std::string getBootCodeVersion() override;
    bool logDataCheck() override;

  private:
    void send(const Command& command, quor::Stream& payload) override;
    void download(Opcode request, quor::Stream& target) override;

    const quor::String folder;
};

/// Returns the name of the file for a command's payload; null if a card can't store it.
const char* cardFileName(Opcode opcode);

} // namespace Display
