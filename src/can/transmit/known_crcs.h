#pragma once

#include <cstdint>
#include <optional>
#include <span>

struct CanTransmitCrcDefinition;

/// A CRC of the published catalogue.
struct KnownCrc {
    const char* name;
    uint16_t width;
    uint64_t polynomial;
    uint64_t initialValue;
    uint64_t xorOut;
    bool reflectInput;
    bool reflectOutput;

    /// Pad byte and ranges stay.
    CanTransmitCrcDefinition appliedTo(CanTransmitCrcDefinition definition) const;
};

/// In the order in which they are offered.
std::span<const KnownCrc> knownCrcs();
/// The place among those.
std::optional<int> findKnownCrc(int width, const CanTransmitCrcDefinition& definition);
