#pragma once

#include <optional>

#include "can/ports/capture_record.h"

/// Which records the user wants to see.
struct CanIdFilter {
    /// Without one, all records pass.
    std::optional<quor::CanId> id = {};

    /// Remote and error frames go by their identifiers too.
    bool passes(const quor::qcap::Record& record) const;
    bool operator==(const CanIdFilter&) const = default;
};

/// Reads a hexadecimal identifier, with or without "0x". It is an extended one when "x" follows or when it
/// needs more than 11 bits. A blank text lets all pass.
std::optional<CanIdFilter> parseCanIdFilter(const quor::String& text);
