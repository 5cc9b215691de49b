#pragma once

#include <memory>
#include <optional>

#include "ecu/extension/extension_function.h"
#include "ecu/model/description.h"
#include "ecu/model/item_kind.h"

namespace quorcom::edx {

/// A resistor in ohms: positive to the supply, negative to the ground.
struct Pullup {
    double value = 0;
    std::string text{}; ///< a formula, which replaces the value if it is set

    bool isGiven() const { return value != 0 || !text.empty(); }
};

struct Timer {
    int id = 0;
    int tcAlias = 0; ///< the timer whose pin this one uses
    bool valid = true;
    std::string name, comment;
    Names channels;
};

struct Switch {
    int id = 0;
    bool valid = true;
    std::string channel, comment;
};

struct A2D {
    int id = 0;
    std::string channel, name, comment;
    Pullup pullup;
};

struct PWM {
    int id = 0;
    std::optional<int> outPin;
    std::string comment;
};

struct SystemConstant {
    std::string id, value;
};

/// Gives an object of the definition a description.
struct Extend {
    /// The kind of virtual objects. Texts may name them, but definitions have none.
    static constexpr auto virtualKind = ItemKind(22);

    ItemKind kind = ItemKind::Other;
    quor::String name;
    std::shared_ptr<Description> description;
};

} // namespace quorcom::edx
