#pragma once

#include <optional>

#include "devices/driver.h"
#include "framework/base/string.h"

namespace Display {

/// A display's memory card, on which the display has left its record. What is sent becomes a file that the
/// display finds later; the card may be pulled out as soon as a call returns.
class CardDriver final : public Driver {
  public:
    /// Throws an Error when the card has gone.
    CardDriver(const quor::String& folder, quor::WorkProgress& progress);

    /// Nothing for a folder that is no display's card.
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

/// The name of the file that holds what a command has brought; null for other commands.
const char* cardFileName(Opcode opcode);

} // namespace Display
