#pragma once

#include <cstdint>

#include "framework/base/rc_object.h"
#include "framework/base/string.h"
#include "setup/model/setup_node.h"
#include "widgets/graphics/icon.h"

class SetupCheckAlgorithm;

enum class SetupCheckSeverity : uint8_t {
    None, ///< for a setup without messages
    Error,
    Warning,
    Info,
    Debug
};
/// Returns the name of a severity in the user's language. Empty for None.
quor::String setupCheckSeverityName(SetupCheckSeverity severity);
/// Returns the icon of a severity, and a tick for None.
qwx::Icon setupCheckSeverityIcon(SetupCheckSeverity severity);

/// The item or group that a message is about. The program shows it when the user opens the message.
struct SetupLocation {
    SetupLocation() = default;
    template <class Node>
    SetupLocation(const quor::RCPtr<Node>& node) : node(node) {}

    quor::RCPtr<SetupNode> node; ///< null if there is nothing to show; may have been removed since
};

/// A message about a setup.
struct SetupCheckItem {
    const SetupCheckAlgorithm* algorithm; ///< the check that reported the message last
    uint64_t runNumber;                   ///< the number of the check's run that reported the message
    SetupCheckSeverity severity;
    quor::String message;
    SetupLocation location;
    bool fixed; ///< reports a completed repair: the message stays when the check runs again
};
