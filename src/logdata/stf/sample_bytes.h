#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "store/velmora5.h"

namespace qtr::stf {

/// The recorded bytes of an item, wherever they are: in memory, or still in the log's file. They are valid as
/// long as the item and its session.
class SampleBytes {
  public:
    using Copy = std::shared_ptr<const std::vector<char>>;

    SampleBytes() = default;
    /// Nothing for an item that lacks them. It never has more than the item really holds.
    static std::optional<SampleBytes> ofItem(Velmora5::ItemHandle item);

    uint64_t size() const { return byteCount; }
    void limitTo(uint64_t size) { byteCount = std::min(byteCount, size); }

    /// Null while they are in the file alone.
    const char* inMemory() const { return copy ? copy->data() : loaded; }
    /// All of the bytes, to be read in the place of the file. Null ends that.
    void setCopy(Copy bytes) { copy = std::move(bytes); }

    /// Fills the destination from an offset on. Threads with a stream each read side by side; one without a
    /// stream has the session for itself. Throws std::out_of_range past the end, and a quor::Exception when
    /// the file can't be read.
    void read(Velmora5::StreamHandle stream, uint64_t offset, std::span<char> destination) const;

  private:
    uint64_t byteCount = 0;
    const char* loaded = nullptr;
    Velmora5::SessionHandle session = nullptr;
    Velmora5::ValueHandle stored = nullptr;
    Copy copy;
};

} // namespace qtr::stf
