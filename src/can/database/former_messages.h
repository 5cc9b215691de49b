#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

#include "framework/base/string.h"

/// A message of a database as far as it is known. Any part may be another one in the database's next version.
struct KnownCanMessage {
    uint32_t key = 0;  ///< as CanSourceIndex::messageKey tells it
    quor::String name; ///< empty when it isn't known
    std::vector<quor::String> signals;
};

/// For each message, its place among those of the former version; nothing for a new one. Its name tells, or
/// else its identifier. Where the former name isn't known, signals do that no other message has.
std::vector<std::optional<size_t>> findFormerMessages(const std::vector<KnownCanMessage>& messages,
                                                      const std::vector<KnownCanMessage>& former);
