#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <variant>
#include <vector>

#include "framework/base/can_id.h"

/// A capture is what has passed through a port, as records. Each is a multiple of 4 bytes:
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

// What a record holds. Ports may have tags of their own.
constexpr uint16_t lostTag = 1;  ///< nothing: it stands for a record that is no longer there
constexpr uint16_t textTag = 3;  ///< UTF-8
constexpr uint16_t frameTag = 7; ///< a CAN frame's data, with its identifier word as the header

constexpr size_t shortestRecord = 24;

/// All of a record but its data.
struct RecordHead {
    using Header = std::variant<std::monostate, uint32_t, std::array<uint8_t, 16>>;

    int64_t time = 0; ///< in microseconds, from whenever its writer counts
    RecordKind kind = RecordKind::Lost;
    uint16_t tag = lostTag;
    Header header = {};
};

/// Adds a record whose data are the pieces, one after the other. Answers its length.
size_t appendCaptureRecord(std::vector<uint8_t>& buffer, const RecordHead& head,
                           std::span<const Bytes> pieces);

/// A record in somebody's bytes.
struct Record {
    RecordHead head;
    Bytes data;
    Bytes bytes; ///< all of it

    /// The one that the bytes begin with; nothing when it is cut or damaged.
    static std::optional<Record> read(Bytes bytes);
    /// Of the one that the bytes begin with, which may go on behind them. Nothing when what they say of it
    /// doesn't fit together.
    static std::optional<size_t> lengthOf(Bytes bytes);

    bool isLost() const { return head.tag == lostTag; }
    /// With its flags. Nothing unless it is a CAN frame, with an identifier that one can have.
    std::optional<CanId> canId() const;
};

} // namespace quor::qcap
