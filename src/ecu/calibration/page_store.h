#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <span>

#include "ecu/calibration/given_states.h"

namespace quorcom {

/// Bytes anywhere in the ECU's memory, such as the values of channels. They are addressed by
/// `DataRef::startKey`. Files don't contain them. Bytes that were never written are 0, with `missingState`.
class PageStore {
  public:
    struct Changes {
        bool ofBytes = false, ofStates = false;
    };

    /// Either buffer may be empty.
    void read(uint64_t key, std::span<uint8_t> bytes, std::span<ByteState> states) const;
    /// Writes bytes and their states, even over locked bytes.
    Changes write(uint64_t key, std::span<const uint8_t> bytes, const GivenStates& given);
    size_t pageCount() const { return pages.size(); }

  private:
    static constexpr size_t pageSize = 4096;

    struct Page {
        Page() { states.fill(missingState); }

        std::array<uint8_t, pageSize> bytes{};
        std::array<ByteState, pageSize> states;
    };

    std::map<uint64_t, Page> pages;
};

} // namespace quorcom
