#pragma once

namespace qwx {

/// While it lives, `doesTypingGoOn` tells of what is being committed whether its user may type on.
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
