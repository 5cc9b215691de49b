#pragma once

#include <cstdint>
#include <map>
#include <utility>
#include <vector>

#include "framework/base/rc_object.h"
#include "framework/base/string.h"
#include "setup/model/setup_node.h"
#include "setup/store/item_path.h"
#include "widgets/graphics/icon.h"

class SetupCheckAlgorithm;

enum class SetupCheckSeverity : uint8_t {
    None, ///< stands for a setup without messages; no message has it
    Error,
    Warning,
    Info,
    Debug
};
/// The word for a severity in the user's language; empty for None.
quor::String setupCheckSeverityName(SetupCheckSeverity severity);
/// A tick for None.
qwx::Icon setupCheckSeverityIcon(SetupCheckSeverity severity);

/// What a message is about, to lead the user there.
struct SetupLocation {
    SetupLocation() = default;
    template <class Node>
    SetupLocation(const quor::RCPtr<Node>& node, quor::String property = {})
        : node(node), property(std::move(property)) {}

    quor::RCPtr<SetupNode> node; ///< may be null, and may have been removed meanwhile
    quor::String property;       ///< the name of the one in which the user mends it, if that is known
    bool isOneOfSeveral = false; ///< that the message names: it stays when this one goes
    /// Where undo and redo bring a new node: each counts from the setup's contents of that number on.
    std::map<uint64_t, ItemPath> paths;
    quor::String name; ///< of the item, when it was last there
};

/// What went from one state to another, such as a limit.
struct SetupCheckChange {
    quor::String subject; ///< the message without both states
    quor::String from, to;
};

/// A message about a setup, or the same one about several places in it.
struct SetupCheckItem {
    const SetupCheckAlgorithm* algorithm; ///< that told it last
    uint64_t runNumber;                   ///< of that check when it did
    SetupCheckSeverity severity;
    quor::String message;
    SetupLocation location;
    bool fixed;                   ///< tells of what was done about the setup: it stays until that is undone
    uint64_t contents;            ///< the number of the setup's when it was told first
    SetupCheckChange change = {}; ///< that it tells of, if any
    uint64_t outdated =
        0; ///< the number of the setup's contents from which on it no longer holds; 0 for none
    std::vector<SetupLocation> furtherPlaces = {}; ///< of which the same run of its check told the same
    size_t shownCount = 1;                         ///< of the places, when the list last told of its rows

    size_t count() const { return 1 + furtherPlaces.size(); }
    /// With the number of places, if there are several.
    quor::String text() const;
    /// Where to go from a place that was shown; the first one after the last.
    const SetupLocation& placeAfter(const SetupNode* shown) const;
};
