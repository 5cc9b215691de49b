#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct DisplayTypeInfo;

namespace quor {
class JsonObject;
}

/// Stands for no number of an input.
inline constexpr uint16_t noSimInput = 0xFFFF;

/// A key or a rotary switch of a simulated display. Names are UTF-8.
struct SimButton {
    struct Rect {
        uint16_t x = 0, y = 0, w = 0, h = 0;
    };

    std::string name = {};
    Rect rect = {};            ///< in the display's pixels
    uint16_t a2d = noSimInput; ///< the input to which it is wired
    uint16_t states = 2;
    uint16_t state = 0;
    std::vector<double> breakpoints = {}; ///< the raw values at which a switch's positions begin

    /// A key is on while it is held. A switch turns on by one position with each press.
    void setPressed(bool isPressed);
    /// What the display measures.
    uint16_t value() const;
};

struct SimAnalogInput {
    std::string name;
    uint16_t id = noSimInput;
};

struct SimBeacon {
    std::string name;
    uint32_t msgid = noSimInput; ///< the code of its events
};

/// The inputs of a simulated display. A host tells them as
///
///     "layout": {"buttons": [{"name", "x", "y", "w", "h", "a2d", "states", "rotary_breakpoints": []}],
///                "analogs": [{"name", "id"}], "beacons": [{"name", "msgid"}]}
///
/// and may leave out any of it.
struct InputLayout {
    InputLayout() = default;
    /// With the buttons that such displays have.
    explicit InputLayout(const DisplayTypeInfo& display);

    std::vector<SimButton> buttons;
    std::vector<SimAnalogInput> analogs;
    std::vector<SimBeacon> beacons;

    /// Takes a host's configuration. What that doesn't tell of the buttons stays or is made up; the other
    /// inputs are added. Throws a quor::narrow_cast_error for a number that can't be taken.
    void apply(const quor::JsonObject& configuration);
};
