#pragma once

#include <cstdint>
#include <optional>

#include "framework/base/can_id.h"
#include "setup/model/setup_item.h"

struct CanIdPlace;
struct DisplayTypeInfo;

/// The settings of the whole display that are stored in the hidden channel "EVENT MGR". If a setup doesn't
/// have it, getters return defaults and setters do nothing.
///
/// Setters write only changed values, as a part of the caller's undo step.
class EventManagerItem {
  public:
    /// In percent.
    struct Brightness {
        uint8_t screenNormal;
        uint8_t screenNight;
        uint8_t lightsNormal;
        uint8_t lightsNight;

        bool operator==(const Brightness&) const = default;
    };

    /// The channels that control the display. The values are the numbers of the references to them.
    enum class Input : uint16_t {
        Brightness = 3, ///< switches the night mode, if the display has one
        PerformanceHud = 108
    };

    explicit EventManagerItem(const Setup& setup);
    /// Returns the name that users see for one of the references, such as "Page Select".
    static quor::String inputName(const DisplayTypeInfo& display, uint16_t number);

    explicit operator bool() const { return channel && channel->isValid(); }
    const quor::RCPtr<SetupItem>& item() const { return channel; }

    /// Returns null if there is no input.
    quor::RCPtr<SetupItem> input(Input which) const;
    void setInput(Input which, const quor::RCPtr<SetupItem>& source) const;

    /// True if a node is the reference with this number.
    bool hasInputNode(const quor::RCPtr<SetupNode>& node, uint16_t number) const;

    Brightness brightness() const;
    void setBrightness(const Brightness& levels) const;

    bool usesAimBeacon() const;
    void setUsesAimBeacon(bool isAim) const;

    /// Returns the identifier of a CAN message: `pageSelectCanId` or `externalButtonsCanId`. Returns nothing
    /// if there is no such message.
    std::optional<quor::CanId> canId(const CanIdPlace& place) const;
    void setCanId(const CanIdPlace& place, std::optional<quor::CanId> id) const;
    /// The CAN port that receives these messages, counted from 1.
    uint8_t canPort() const;
    void setCanPort(uint8_t port) const;

  private:
    quor::RCPtr<SetupItem> channel;
};
