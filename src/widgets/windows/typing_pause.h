#pragma once

namespace qwx {

/// Sets the result of `doesTypingGoOn` while it lives.
class TypingPause {
  public:
    explicit TypingPause(bool goesOn);
    TypingPause(const TypingPause&) = delete;
    TypingPause& operator=(const TypingPause&) = delete;
    ~TypingPause();

  private:
    const bool before;
};

} // namespace qwx
