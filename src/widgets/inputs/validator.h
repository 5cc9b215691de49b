#pragma once

#include "framework/base/rc_object.h"
#include "framework/base/string.h"

namespace qwx {

/// Tells whether a text can be the value of an edit.
enum class ValidationState {
    Invalid,      ///< can't become valid by further typing, so the last key is undone
    Intermediate, ///< may become valid by further typing, but the user can't leave the edit with it
    Acceptable
};

/// Checks the text of a `TextEdit` while it is typed, and when the user has finished.
class Validator : public quor::RCObject {
  public:
    virtual ValidationState validate(const quor::String& text) const = 0;
    /// Returns an acceptable form of a text, if it is clear what the user has meant. Otherwise returns the
    /// text unchanged.
    virtual quor::String fixup(const quor::String& text) const { return text; }
};

} // namespace qwx
