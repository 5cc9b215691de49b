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

    /// Returns the definition with the numbers of this CRC. The pad byte and the ranges don't change.
    CanTransmitCrcDefinition appliedTo(CanTransmitCrcDefinition definition) const;
};

/// Returns all known CRCs, in the order in which the user sees them.
std::span<const KnownCrc> knownCrcs();
/// Returns the index of a definition among the known CRCs; empty if it isn't one of them.
std::optional<int> findKnownCrc(int width, const CanTransmitCrcDefinition& definition);
