#pragma once

/// Holds a key down as long as it exists. After a while, the display server repeats the key.
class HeldKey {
  public:
    /// One of the toolkit's symbols, such as `GDK_KEY_Down`.
    explicit HeldKey(unsigned symbol);
    ~HeldKey();

  private:
    HeldKey(const HeldKey&) = delete;
    HeldKey& operator=(const HeldKey&) = delete;

    const unsigned symbol;
};
