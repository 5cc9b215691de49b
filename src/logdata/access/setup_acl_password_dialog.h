#pragma once

#include <string>

#include "logdata/access/setup_acl_interface.h"
#include "widgets/frames/dialog.h"

namespace qwx {
class CheckBox;
class IconLabel;
class TextEdit;
} // namespace qwx

namespace qtr {

/// Asks for the password of a group that has a certain right, until the user enters one or cancels.
class SetupAclPasswordDialog final : public qwx::Dialog {
  public:
    /// Returns true if the user has the right. Shows the dialog only if a password is needed. If `closing` is
    /// emitted, the dialog closes and the result is false. Call this on the UI thread.
    static bool requestAccess(const SetupAclInterface& access, std::string_view right,
                              const quor::String& message = {}, const quor::Signal<>* closing = nullptr);

    /// If the message is empty, the dialog shows a general one.
    SetupAclPasswordDialog(wxWindow* parent, const SetupAclInterface& access, std::string_view right,
                           const quor::String& message);

    void accept() override;

    qwx::TextEdit* const password;
    qwx::IconLabel* const error; ///< shown after a wrong password
    qwx::CheckBox* const showsPassword;
    qwx::Button* const okButton;

  private:
    void showInvalidPassword();

    const SetupAclInterface& access;
    const std::string right;
    SetupAclGrant grant;
};

} // namespace qtr
