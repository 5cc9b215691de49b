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

/// Asks for the password of a group that has a right, until one is entered or the user gives up.
class SetupAclPasswordDialog final : public qwx::Dialog {
  public:
    /// Whether the user has the right. The dialog comes only if a password is needed for that, and keeps what
    /// it obtains for other files. The signal, if there is one, tells that the log closes: the dialog ends
    /// then, and the answer is no. UI thread.
    static bool requestAccess(const SetupAclInterface& access, std::string_view right,
                              const quor::String& message = {}, const quor::Signal<>* closing = nullptr);

    /// An empty message is replaced by a general one.
    SetupAclPasswordDialog(wxWindow* parent, const SetupAclInterface& access, std::string_view right,
                           const quor::String& message);

    void accept() override;

    qwx::TextEdit* const password;
    qwx::IconLabel* const error; ///< hidden until a password was wrong
    qwx::CheckBox* const showsPassword;
    qwx::Button* const okButton;

  private:
    void showInvalidPassword();

    const SetupAclInterface& access;
    const std::string right;
    SetupAclGrant grant;
};

} // namespace qtr
