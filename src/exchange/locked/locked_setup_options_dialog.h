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

/// Asks how a locked setup is made. It remembers whether the file's name is told, and the serial numbers;
/// never a password.
class LockedSetupOptionsDialog final : public qwx::Dialog {
  public:
    LockedSetupOptionsDialog(wxWindow* parent, const DisplayTypeInfo& display, const quor::String& setupPath);
    ~LockedSetupOptionsDialog() override;

    LockedSetupOptions options() const;
    /// Numbers with commas between them. False, and none is added, when one of them is no number.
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
