#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct DisplayTypeInfo;

namespace quor {
class JsonObject;
}

/// Stands for an input without a number.
inline constexpr uint16_t noSimInput = 0xFFFF;

/// A key or a rotary switch of a simulated display. Names are UTF-8.
struct SimButton {
    struct Rect {
        uint16_t x = 0, y = 0, w = 0, h = 0;
    };

    std::string name = {};
    Rect rect = {};            ///< in the display's pixels
    uint16_t a2d = noSimInput; ///< the number of the input to which it is wired
    uint16_t states = 2;
    uint16_t state = 0;
    std::vector<double> breakpoints = {}; ///< the raw values at which a switch's positions begin

    /// Changes the state. A key is on while it is pressed. A switch turns to its next position with each
    /// press.
    void setPressed(bool isPressed);
    /// Returns the value that the display measures.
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

/// The inputs of a simulated display. A host describes them in this form, and may leave out any part:
///
///     "layout": {"buttons": [{"name", "x", "y", "w", "h", "a2d", "states", "rotary_breakpoints": []}],
///                "analogs": [{"name", "id"}], "beacons": [{"name", "msgid"}]}
struct InputLayout {
    InputLayout() = default;
    /// Makes the buttons that displays of this type have.
    explicit InputLayout(const DisplayTypeInfo& display);

    std::vector<SimButton> buttons;
    std::vector<SimAnalogInput> analogs;
    std::vector<SimBeacon> beacons;

    /// Applies a host's configuration. If the host's layout leaves out a list, the usual inputs are used.
    /// Throws a quor::narrow_cast_error for an impossible number.
    void apply(const quor::JsonObject& configuration);
};
