#pragma once

#include <cstdint>

#include "exchange/locked/locked_setup.h"
#include "framework/models/random_access_model.h"
#include "framework/models/settings_properties.h"
#include "widgets/frames/dialog.h"
#include "widgets/grid/generic_model_editor.h"

struct DisplayTypeInfo;

namespace qwx {
class CheckBox;
class Label;
class TextEdit;
} // namespace qwx

/// Asks for the options of a locked setup. Remembers the choice about the file's name and the serial numbers,
/// but never a password.
class LockedSetupOptionsDialog final : public qwx::Dialog {
  public:
    LockedSetupOptionsDialog(wxWindow* parent, const DisplayTypeInfo& display, const quor::String& setupPath);
    ~LockedSetupOptionsDialog() override;

    LockedSetupOptions options() const;
    /// Adds numbers that are separated by commas, semicolons or white space. If one of them isn't a number,
    /// adds none and returns false.
    bool addSerialNumbers(const quor::String& text);

    qwx::CheckBox* const embedsName;
    qwx::TextEdit* const fileName;
    qwx::CheckBox* const embedsSource;
    qwx::Label* const passwordLabel;
    qwx::TextEdit* const password;
    qwx::Label* const confirmationLabel;
    qwx::TextEdit* const confirmation;
    qwx::CheckBox* const showsPassword;
    qwx::CheckBox* const locksToSerials;

  private:
    struct SerialList final : qwx::GenericModelEditor {
        explicit SerialList(LockedSetupOptionsDialog& dialog) : dialog(dialog) {}
        void add() override { dialog.askForSerialNumbers(); }
        LockedSetupOptionsDialog& dialog;
    };

    void arrange();
    Settings settings();
    void askForSerialNumbers();
    bool isLockedToSerials() const;
    void updateControls();

    const bool canLockToSerials;
    quor::VectorModel<unsigned> serials;
    SerialList serialList{*this};
    qwx::Button* okButton = nullptr;
    quor::SettingsProperties remembered;
};
