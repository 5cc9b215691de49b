#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

/// The shared memory into which a host draws its display. Offsets are signed 64-bit numbers, and count from
/// their own place in the memory; 1 stands for none.
///
///      4  lock, 32 bits: 1 while the next three fields are written or read
///      8  counter, 32 bits: changes with each picture
///     12  which of the two pictures is the current one, 8 bits
///     16  the offsets of both pictures
///     32  the offset of the touch buttons
///
/// A picture begins with its width, its height and the number of bytes in a row (16 bits each). Its rows
/// begin at byte 12, the top one first. Each pixel has blue, green, red and alpha. The buttons begin with
/// their count (32 bits). Then each button has 12 bytes, which begin with x, y, width and height (16 bits
/// each).
///
/// The host may write anything at any time. So anything that doesn't lie completely in the memory counts as
/// missing.
class SimulatorFrameArea {
  public:
    struct Picture {
        int width;
        int height;
        size_t stride;
        const uint8_t* pixels;
    };

    struct TouchButton {
        int x, y, width, height;
    };

    /// Maps the POSIX shared memory with this name. The destructor removes the name. Throws a std::exception
    /// if there is no such memory.
    explicit SimulatorFrameArea(const std::string& name);
    ~SimulatorFrameArea();

    /// Returns the first picture. Use only its size, as the host may change the pixels at any time.
    std::optional<Picture> firstPicture() const { return pictureIn(0); }
    std::vector<TouchButton> touchButtons() const;

    /// Calls `read` with the current picture, unless it has been read before. Waits only a few milliseconds
    /// for the lock, as the host may have crashed while it held the lock.
    void readNewPicture(const std::function<void(const Picture&)>& read);

  private:
    struct Mapping;

    /// Returns the memory to which the offset at a place points; empty if there is none.
    std::span<const uint8_t> follow(size_t place) const;
    std::optional<Picture> pictureIn(size_t slot) const;

    const std::unique_ptr<Mapping> mapping;
    std::span<uint8_t> memory; // empty if the memory is too small
    uint32_t lastCounter = 0;
};
