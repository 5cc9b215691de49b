#pragma once

#include <cstdint>

#include "framework/base/rc_object.h"
#include "framework/base/string.h"
#include "setup/model/setup_node.h"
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
    SetupLocation(const quor::RCPtr<Node>& node) : node(node) {}

    quor::RCPtr<SetupNode> node; ///< may be null, and may have been removed meanwhile
};

/// A message about a setup.
struct SetupCheckItem {
    const SetupCheckAlgorithm* algorithm; ///< that told it last
    uint64_t runNumber;                   ///< of that check when it did
    SetupCheckSeverity severity;
    quor::String message;
    SetupLocation location;
    bool fixed; ///< tells of what was done about the setup, so that it stays when the check runs again
};
