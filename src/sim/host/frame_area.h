#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

/// The shared memory into which a host draws its display. An offset is 64 bits, signed, and counts from its
/// own place; 1 stands for none.
///
///      4  lock, 32 bits: 1 while the next three are written or read
///      8  counter, 32 bits: changes with each picture
///     12  which of the two pictures is the current one, 8 bits
///     16  the offsets of both pictures
///     32  the offset of the touch buttons
///
/// A picture has its width, height and bytes a row (16 bits each), and from byte 12 on its rows, the top one
/// first, with blue, green, red and alpha for each pixel. The buttons have their count (32 bits), and then 12
/// bytes each, which begin with x, y, width and height (16 bits each).
///
/// The host may write anything at any time: what doesn't lie in the memory counts as missing.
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

    /// Maps the POSIX shared memory of that name, and removes the name at its end. Throws a std::exception
    /// when there is none.
    explicit SimulatorFrameArea(const std::string& name);
    ~SimulatorFrameArea();

    /// Of the first picture. Its pixels can't be relied on.
    std::optional<Picture> firstPicture() const { return pictureIn(0); }
    std::vector<TouchButton> touchButtons() const;

    /// Hands over the current picture, unless that was done before. Waits only a few milliseconds for the
    /// lock, since the host may have died with it.
    void readNewPicture(const std::function<void(const Picture&)>& read);

  private:
    struct Mapping;

    /// From where an offset leads to the end of the memory.
    std::span<const uint8_t> follow(size_t place) const;
    std::optional<Picture> pictureIn(size_t slot) const;

    const std::unique_ptr<Mapping> mapping;
    std::span<uint8_t> memory; // empty when it is too small for anything
    uint32_t lastCounter = 0;
};
