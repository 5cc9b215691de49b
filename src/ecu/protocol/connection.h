#pragma once

#include "ecu/protocol/protocol_settings.h"
#include "framework/base/string_list.h"

namespace quorcom {

/// A way to connect to an ECU, as described in its definition.
struct Connection {
    quor::String name;
    int32_t number = 0;
    quor::StringList items;
    ProtocolSettings protocol = ProtocolSettings::of(ProtocolType::Invalid); ///< only in files from V3.24 on

    void serialize(QinArchive& archive);

    bool operator==(const Connection&) const = default;
};

} // namespace quorcom
