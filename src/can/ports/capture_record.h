#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <variant>
#include <vector>

#include "framework/base/can_id.h"

/// A capture holds what has passed through a port, as records. A record takes a multiple of 4 bytes. Its
/// fields, with their sizes in bytes:
///
///     length (4), kind (1), form of the header (1), tag (2), time (8), length of the data (4),
///     data, header (0, 4 or 16), zeros, length again (4)
namespace quor::qcap {

using Bytes = std::span<const uint8_t>;

enum class RecordKind : uint8_t {
    Lost,
    Sent,
    Received,
    Note,
    Warning,
    Error,
    Debug,
    SendError,
    ReceiveError
};

// A record's tag tells what its data are. Ports may have tags of their own.
constexpr uint16_t lostTag = 1;  ///< no data: stands for an overwritten or damaged record
constexpr uint16_t textTag = 3;  ///< a text in UTF-8
constexpr uint16_t frameTag = 7; ///< a CAN frame's data, with its identifier word as the header

constexpr size_t shortestRecord = 24;

/// All fields of a record except its data.
struct RecordHead {
    using Header = std::variant<std::monostate, uint32_t, std::array<uint8_t, 16>>;

    int64_t time = 0; ///< in microseconds since a moment that each writer chooses
    RecordKind kind = RecordKind::Lost;
    uint16_t tag = lostTag;
    Header header = {};
};

/// Appends a record to the buffer and returns its length. The pieces, one after the other, are its data.
size_t appendCaptureRecord(std::vector<uint8_t>& buffer, const RecordHead& head,
                           std::span<const Bytes> pieces);

/// A record that refers to bytes owned by somebody else.
struct Record {
    RecordHead head;
    Bytes data;
    Bytes bytes; ///< the whole record

    /// Reads the record at the start of the bytes; empty if it is incomplete or damaged.
    static std::optional<Record> read(Bytes bytes);
    /// Returns the length of the record at the start of the bytes, even if it is incomplete. Empty if the
    /// record is damaged.
    static std::optional<size_t> lengthOf(Bytes bytes);

    bool isLost() const { return head.tag == lostTag; }
    /// Returns the identifier of a CAN frame, with its flags. Empty if the record isn't a valid CAN frame.
    std::optional<CanId> canId() const;
};

} // namespace quor::qcap
