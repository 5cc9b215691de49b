#pragma once

#include <cstdint>
#include <optional>

#include "framework/base/can_id.h"
#include "setup/model/setup_item.h"

struct CanIdPlace;
struct DisplayTypeInfo;

/// The settings of the whole display that lie on the hidden channel "EVENT MGR". It is a view of that item:
/// without one it answers defaults and takes no edits.
///
/// Edits write only what differs, and belong to the caller's undo step.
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

    /// The channels that control the display, by the numbers of their references.
    enum class Input : uint16_t {
        Brightness = 3, ///< on displays with a night mode, it switches that on
        PerformanceHud = 108
    };

    explicit EventManagerItem(const Setup& setup);
    /// What the user knows one of its references by: "Page Select".
    static quor::String inputName(const DisplayTypeInfo& display, uint16_t number);

    explicit operator bool() const { return channel && channel->isValid(); }
    const quor::RCPtr<SetupItem>& item() const { return channel; }

    /// Null without one.
    quor::RCPtr<SetupItem> input(Input which) const;
    void setInput(Input which, const quor::RCPtr<SetupItem>& source) const;

    /// Whether a node is the reference of that number, by which messages lead to an input.
    bool hasInputNode(const quor::RCPtr<SetupNode>& node, uint16_t number) const;

    Brightness brightness() const;
    void setBrightness(const Brightness& levels) const;

    bool usesAimBeacon() const;
    void setUsesAimBeacon(bool isAim) const;

    /// For `pageSelectCanId` and `externalButtonsCanId`. Nothing while CAN isn't used for that.
    std::optional<quor::CanId> canId(const CanIdPlace& place) const;
    void setCanId(const CanIdPlace& place, std::optional<quor::CanId> id) const;
    /// On which both arrive. It counts from 1.
    uint8_t canPort() const;
    void setCanPort(uint8_t port) const;

  private:
    quor::RCPtr<SetupItem> channel;
};
