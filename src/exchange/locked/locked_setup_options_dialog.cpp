/*
 * Lets the user choose what a locked setup contains and which displays accept it. The constructor
 * builds the controls, loads the remembered settings and then connects the changes of the controls
 * to `updateControls`, which derives from the current values what is enabled and whether OK can be
 * pressed. Serial numbers reach the model `serials` through `addSerialNumbers`, whether they are
 * typed, pasted or remembered. `options` turns the final state into the result.
 */
#include "exchange/locked/locked_setup_options_dialog.h"

#include "framework/base/numbers.h"
#include "framework/base/string_list.h"
#include "framework/base/translate.h"
#include "setup/displaytypes/display_type_info.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/dialogs/text_prompt.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/sizer_chain.h"

using quor::String;
using quor::translate;
using qwx::SizerChain;

LockedSetupOptionsDialog::LockedSetupOptionsDialog(wxWindow* parent, const DisplayTypeInfo& display,
                                                   const String& setupPath)
    : Dialog(parent, translate("Locked Setup Options"), wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER),
      embedsName(new qwx::CheckBox(this, translate("Embed Setup File Name (visible to users)"))),
      fileName(new qwx::TextEdit(this, setupPath)),
      embedsSource(new qwx::CheckBox(this, translate("Embed Source Setup File"))),
      passwordLabel(new qwx::Label(this, translate("Password"))),
      password(new qwx::TextEdit(this)),
      confirmationLabel(new qwx::Label(this, translate("Confirm Password"))),
      confirmation(new qwx::TextEdit(this)),
      showsPassword(new qwx::CheckBox(this, translate("Show Password"))),
      locksToSerials(new qwx::CheckBox(this, translate("Lock to Serial Number?"))),
      canLockToSerials(display.hasRestrictSetupToSerialNumber.canBeAvailable()) {
    embedsName->SetValue(true);
    embedsName->SetToolTip(
        translate("Include the original setup file name in the locked setup.  This may be "
                  "changed if desired to remove user information or to specify a remote "
                  "URL instead."));
    embedsSource->SetToolTip(
        translate("File is LZMA compressed, AES-256 encrypted and embedded in the locked setup."));
    locksToSerials->Enable(canLockToSerials);
    // The order matters: `arrange` creates the list and the OK button, which `updateControls` uses
    // below, and the settings are loaded into the controls and `serials` before the first update.
    arrange();
    setConfirmedByFields();
    for (const auto& setting : settings()) remembered.append(setting);
    remembered.loadFromApp();
    // Settings are saved when the dialog is accepted, so cancelling leaves the remembered ones as
    // they were.
    accepted.connect(this, [this] { remembered.saveToApp(); });

    for (qwx::CheckBox* const box : {embedsName, embedsSource, showsPassword, locksToSerials})
        box->clicked.connect(this, [this] { updateControls(); });
    for (qwx::TextEdit* const edit : {password, confirmation})
        edit->textChanged.connect(this, [this] { updateControls(); });
    serials.changed.connect(this, [this] { updateControls(); });
    // Brings the controls in line with the loaded settings, as the connections above act on later
    // changes.
    updateControls();
}

// The child windows are destroyed by the base class, after the member `serials` is gone. The list
// must let go of the model before that.
LockedSetupOptionsDialog::~LockedSetupOptionsDialog() {
    serialList.setModel(nullptr);
}

void LockedSetupOptionsDialog::arrange() {
    using Editor = qwx::GenericModelEditor;
    wxSizer* const list =
        serialList.create(this, Editor::AddButton | Editor::RemoveButton | Editor::RemoveErasesSelection);
    list->SetMinSize(-1, 110);
    serialList.setModel(&serials);
    okButton = qwx::createOkButton(this);

    auto passwords = SizerChain::flex(0, 2);
    passwords.add(passwordLabel, 0, wxALIGN_CENTER_VERTICAL).add(password, 1, wxEXPAND);
    passwords.add(confirmationLabel, 0, wxALIGN_CENTER_VERTICAL).add(confirmation, 1, wxEXPAND);
    // The empty spacer fills the column of the labels, so that the check box stands below the text
    // fields.
    passwords.addSpacer(0).add(showsPassword).growColumn(1);
    auto buttons = SizerChain::horizontal();
    buttons.addSpacer(0, 1).add(okButton).add(qwx::createCancelButton(this));
    auto content = SizerChain::vertical();
    content.add(embedsName).add(fileName, 0, wxEXPAND).add(embedsSource).add(passwords, 0, wxEXPAND);
    content.add(locksToSerials).add(list, 1, wxEXPAND).add(buttons, 0, wxEXPAND);
    setContent(content, {600, 440}, "LockedSetupOptionsDialog/geometry");
}

// The serial numbers are remembered as one text, such as "17,42". Loading clears the list first,
// so it replaces the numbers. Each piece is added on its own, so an invalid one is left out
// without losing the others.
qwx::Dialog::Settings LockedSetupOptionsDialog::settings() {
    const auto getSerials = [this] {
        quor::StringList texts;
        for (const unsigned serial : serials.rows()) texts.push_back(quor::formatInteger(serial));
        return quor::Variant(quor::join(texts, ","));
    };
    const auto setSerials = [this](const quor::Variant& value) {
        serials.clear();
        for (const String& serial : quor::split(value.toString(), ",")) addSerialNumbers(serial);
    };
    const auto name = qwx::CheckBoxSetting(embedsName, "LockedSetupOptionsDialog/embed_setup_path");
    if (!canLockToSerials) return {name}; // keeps the remembered numbers for other displays
    return {name, qwx::CheckBoxSetting(locksToSerials, "LockedSetupOptionsDialog/lock_to_serial"),
            std::make_shared<quor::SettingsPropertyLambda>("LockedSetupOptionsDialog/serial_number",
                                                           getSerials, setSerials)};
}

// A field counts only if its check box is set. The text of a disabled field is left out of the
// result, although it stays visible in the dialog.
LockedSetupOptions LockedSetupOptionsDialog::options() const {
    LockedSetupOptions chosen;
    if (embedsName->GetValue()) chosen.fileName = fileName->text();
    if (embedsSource->GetValue()) chosen.password = password->text();
    if (isLockedToSerials()) chosen.serialNumbers = serials.rows();
    return chosen;
}

bool LockedSetupOptionsDialog::addSerialNumbers(const String& text) {
    String list = text; // a pasted column of numbers has other separators
    // The reference writes into `list` itself, so the assignment replaces the separator in place.
    // "12; 15" followed by a line break and "20" becomes "12,,15,20".
    for (wxUniCharRef character : list)
        if (wxIsspace(character) || character == ';') character = ',';
    std::vector<unsigned> numbers;
    for (const String& piece : quor::split(list, ",")) {
        // Neighbouring separators, such as a semicolon and a space, leave empty pieces. They are
        // skipped and don't count as invalid numbers.
        if (piece.empty()) continue;
        const std::optional<unsigned> number = quor::stringToUInt(piece);
        // The test for digits also refuses spellings with a sign, whatever `stringToUInt` accepts.
        if (!number || piece.find_first_not_of(L"0123456789") != String::npos) return false;
        numbers.push_back(*number);
    }
    // Numbers are added after the whole text has been read, so that one invalid piece leaves the
    // list unchanged. Text that has nothing but separators also returns false.
    for (const unsigned number : numbers) serials.append(number);
    return !numbers.empty();
}

void LockedSetupOptionsDialog::askForSerialNumbers() {
    const String text = qwx::textInputDialog(translate("Add Serial Number (CSV accepted)"), {},
                                             FindThemedPng("question.48x48"), this);
    // Empty text ends the request without a message.
    if (!text.empty() && !addSerialNumbers(text))
        showErrorMessageBox(translate("Invalid Serial Number"), this);
}

// Tests the display's ability as well as the check box, so that `options` can't return serial
// numbers for a display that has no such restriction.
bool LockedSetupOptionsDialog::isLockedToSerials() const {
    return canLockToSerials && locksToSerials->GetValue();
}

// Works from the current values alone, so it can be called after any change and in any order. It
// needs the OK button and the list from `arrange`.
void LockedSetupOptionsDialog::updateControls() {
    const bool hasSource = embedsSource->GetValue();
    serialList.setEnabled(isLockedToSerials());
    fileName->Enable(embedsName->GetValue());
    for (wxWindow* const control : std::initializer_list<wxWindow*>{
             passwordLabel, password, confirmationLabel, confirmation, showsPassword})
        control->Enable(hasSource);
    // Hides the passwords again when the source is no longer embedded. This must precede the next
    // line, which reads the check box.
    if (!hasSource && showsPassword->GetValue()) showsPassword->SetValue(false);
    for (qwx::TextEdit* const edit : {password, confirmation}) edit->setPassword(!showsPassword->GetValue());

    // The password must be typed the same twice and may not be empty: "abc" with "abd" keeps OK
    // disabled. The fields don't matter if no source is embedded. A lock to serial numbers needs
    // at least one number.
    const bool hasPassword = !password->text().empty() && password->text() == confirmation->text();
    okButton->Enable((!hasSource || hasPassword) && (!isLockedToSerials() || serials.rowCount() > 0));
}
