#pragma once

#include "framework/base/rc_object.h"
#include "framework/base/string.h"

class wxWindow;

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
    /// The edit shows this validator's texts from now on.
    virtual void attach(wxWindow& /*edit*/) {}
    virtual ValidationState validate(const quor::String& text) const = 0;
    /// Makes a text acceptable where it is clear what was meant. Any other text comes back as it is.
    virtual quor::String fixup(const quor::String& text) const { return text; }
    /// What the user has to hear of a text that he has left: why it can't be accepted, or what it counts as
    /// where he may have meant something else. Empty when there is nothing more to say.
    virtual quor::String remark(const quor::String& /*text*/) const { return {}; }
};

} // namespace qwx
