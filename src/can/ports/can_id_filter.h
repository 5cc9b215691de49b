#pragma once

#include <optional>

#include "can/ports/capture_record.h"

/// Selects the records that the user wants to see.
struct CanIdFilter {
    /// The wanted identifier. If it is empty, all records pass.
    std::optional<quor::CanId> id = {};

    bool passes(const quor::qcap::Record& record) const;
    bool operator==(const CanIdFilter&) const = default;
};

/// Reads a hexadecimal identifier. An "x" at its end marks an extended one. A blank text gives a filter that
/// all records pass, and a wrong text gives nothing.
std::optional<CanIdFilter> parseCanIdFilter(const quor::String& text);
