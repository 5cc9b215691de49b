/*
 * Reads pictures and touch buttons from shared memory that another process writes. The constructor
 * maps the memory, follow turns a stored offset into a span, and pictureIn and touchButtons check
 * the sizes found there before they use them. readNewPicture adds a lock and a counter, so that a
 * picture is passed on once and while the lock is held.
 */
#include "sim/host/frame_area.h"

#include <array>
#include <atomic>
#include <boost/endian/conversion.hpp>
#include <boost/interprocess/mapped_region.hpp>
#include <boost/interprocess/shared_memory_object.hpp>
#include <chrono>
#include <mutex>
#include <thread>

namespace {

constexpr size_t lockPlace = 4;
constexpr size_t counterPlace = 8;
constexpr size_t slotPlace = 12;
constexpr size_t picturesPlace = 16;
constexpr size_t touchButtonsPlace = 32;
constexpr size_t areaHeaderSize = 40;
constexpr size_t pictureHeaderSize = 12;
constexpr size_t touchButtonSize = 12;

/// Reads a number from the shared memory only once, as the host may change it between a check and its use.
template <class Number>
Number sharedNumber(std::span<const uint8_t> bytes, size_t place) {
    const volatile uint8_t* const shared = &bytes[place];
    std::array<uint8_t, sizeof(Number)> copy;
    // Access through volatile keeps the compiler from reading a byte again later, so the checked
    // value is the one that is used.
    for (size_t index = 0; index < copy.size(); ++index) copy[index] = shared[index];
    return boost::endian::endian_load<Number, sizeof(Number), boost::endian::order::little>(copy.data());
}

class FrameLock {
  public:
    explicit FrameLock(std::span<uint8_t> memory) : word(*reinterpret_cast<uint32_t*>(&memory[lockPlace])) {}

    // Tries at least once, even if the patience is zero.
    bool try_lock_for(std::chrono::milliseconds patience) {
        const auto end = std::chrono::steady_clock::now() + patience;
        while (!change(0, 1)) {
            if (std::chrono::steady_clock::now() >= end) return false;
            std::this_thread::yield();
        }
        return true;
    }

    void unlock() { change(1, 0); }

  private:
    bool change(uint32_t from, uint32_t to) { return word.compare_exchange_strong(from, to); }

    std::atomic_ref<uint32_t> word;
};

} // namespace

// The order of the members matters: remover takes its name from object, which must be open by
// then. If opening fails, remover doesn't exist yet and no name is removed.
struct SimulatorFrameArea::Mapping {
    explicit Mapping(const std::string& name)
        : object(boost::interprocess::open_only, name.c_str(), boost::interprocess::read_write),
          remover(object.get_name()),
          region(object, boost::interprocess::read_write) {}

    boost::interprocess::shared_memory_object object;
    boost::interprocess::remove_shared_memory_on_destroy remover;
    boost::interprocess::mapped_region region;
};

SimulatorFrameArea::SimulatorFrameArea(const std::string& name) : mapping(std::make_unique<Mapping>(name)) {
    const size_t size = mapping->region.get_size();
    // Smaller memory leaves the span empty, which the other methods check first. Otherwise the
    // fields of the header can be read without further checks.
    if (size >= areaHeaderSize) memory = {static_cast<uint8_t*>(mapping->region.get_address()), size};
}

SimulatorFrameArea::~SimulatorFrameArea() = default;

std::span<const uint8_t> SimulatorFrameArea::follow(size_t place) const {
    if (memory.empty()) return {};
    const auto offset = sharedNumber<uint64_t>(memory, place);
    // An offset of 48 at place 16 leads to byte 64, and one of -8 at place 32 to byte 24. A target
    // before the start wraps to a huge number, which the size check rejects.
    const uint64_t target = place + offset; // a negative offset wraps around
    if (offset == 1 || target >= memory.size()) return {};
    return memory.subspan(target);
}

std::optional<SimulatorFrameArea::Picture> SimulatorFrameArea::pictureIn(size_t slot) const {
    if (slot > 1) return std::nullopt;
    const auto bytes = follow(picturesPlace + slot * sizeof(uint64_t));
    if (bytes.size() < pictureHeaderSize) return std::nullopt;
    const size_t width = sharedNumber<uint16_t>(bytes, 0);
    const size_t height = sharedNumber<uint16_t>(bytes, 2);
    const size_t stride = sharedNumber<uint16_t>(bytes, 4);
    const auto pixels = bytes.subspan(pictureHeaderSize);
    // The last row needs no padding: 2 x 3 pixels with a stride of 12 need 2 * 12 + 8 = 32 bytes.
    if (width == 0 || height == 0 || stride < 4 * width || (height - 1) * stride + 4 * width > pixels.size())
        return std::nullopt;
    return Picture{int(width), int(height), stride, pixels.data()};
}

std::vector<SimulatorFrameArea::TouchButton> SimulatorFrameArea::touchButtons() const {
    const auto table = follow(touchButtonsPlace);
    if (table.size() < sizeof(uint32_t)) return {};
    const size_t count = sharedNumber<uint32_t>(table, 0);
    const auto entries = table.subspan(sizeof(uint32_t));
    // Dividing avoids an overflow with a huge count, and limits the loop to entries that exist.
    // For example, 35 bytes hold two buttons, so a count of 3 gives none.
    if (count > entries.size() / touchButtonSize) return {};
    std::vector<TouchButton> buttons;
    for (size_t index = 0; index < count; ++index) {
        const auto word = [&](size_t place) {
            return sharedNumber<uint16_t>(entries, index * touchButtonSize + place);
        };
        buttons.push_back({word(0), word(2), word(4), word(6)});
    }
    return buttons;
}

void SimulatorFrameArea::readNewPicture(const std::function<void(const Picture&)>& read) {
    if (memory.empty()) return;
    FrameLock lock(memory);
    // The lock is held until this method returns, so `read` should be quick and copy the pixels it
    // wants to keep.
    const std::unique_lock held(lock, std::chrono::milliseconds(3));
    if (!held) return;
    const auto counter = sharedNumber<uint32_t>(memory, counterPlace);
    // The counter is remembered before the picture is checked, so an invalid picture isn't tried
    // again until the counter changes. As lastCounter starts at 0, a counter of 0 means that there
    // is no picture yet.
    if (std::exchange(lastCounter, counter) == counter) return;
    if (const auto picture = pictureIn(sharedNumber<uint8_t>(memory, slotPlace))) read(*picture);
}
