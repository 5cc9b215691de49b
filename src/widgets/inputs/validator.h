#pragma once

#include "framework/base/rc_object.h"
#include "framework/base/string.h"

namespace qwx {

/// What a text is worth as the value of an edit.
enum class ValidationState {
    Invalid,      ///< more typing can't mend it: the edit takes the last key back
    Intermediate, ///< may become valid: the user types on, but can't leave it so
    Acceptable
};

/// Judges the text of a `TextEdit` while it is typed and when the user has finished.
class Validator : public quor::RCObject {
  public:
    virtual ValidationState validate(const quor::String& text) const = 0;
    /// Makes a text acceptable where it is clear what was meant. Any other text comes back as it is.
    virtual quor::String fixup(const quor::String& text) const { return text; }
};

} // namespace qwx
