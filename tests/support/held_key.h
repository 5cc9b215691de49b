#pragma once

/// A key that stays down, which the display server repeats after a while, until this goes.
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
