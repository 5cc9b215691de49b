/*
 * Wraps the toolkit's check box with signals and ties it to a setting. Changes by code pass
 * through `DoSet3StateValue`, which emits `valueChanged` only if the state differs.
 */
#include "widgets/inputs/check_box.h"

#include "framework/models/settings_properties.h"

namespace qwx {

CheckBox::CheckBox(wxWindow* parent, const quor::String& label, long style)
    : wxCheckBox(parent, wxID_ANY, label, wxDefaultPosition, wxDefaultSize, style, wxDefaultValidator,
                 L"check") {
    Bind(wxEVT_CHECKBOX, [this](wxCommandEvent&) { clicked.emit(isSet()); });
}

void CheckBox::SetValue(bool checked) {
    // This is the toolkit's own call from within `DoSet3StateValue`. It has to go to the base
    // class, as going back there could emit the signal twice.
    if (settingState) {
        wxCheckBox::SetValue(checked);
    } else {
        DoSet3StateValue(checked ? wxCHK_CHECKED : wxCHK_UNCHECKED);
    }
}

void CheckBox::DoSet3StateValue(wxCheckBoxState state) {
    if (state == Get3StateValue()) return;
    settingState = true; // the toolkit calls `SetValue` meanwhile
    wxCheckBox::DoSet3StateValue(state);
    settingState = false;
    // Comes after the flag is reset, so that a handler can set the box again.
    valueChanged.emit(isSet());
}

namespace {

class SettingsPropertyCheckBox final : public quor::SettingsProperty {
  public:
    SettingsPropertyCheckBox(const quor::String& key, CheckBox* box) : SettingsProperty(key), box(box) {}

    void setValue(const quor::Variant& value) override;
    quor::Variant getValue() const override;

  private:
    // Becomes null with the box, which the setting may outlive.
    const quor::GuardedPtr<CheckBox> box;
};

void SettingsPropertyCheckBox::setValue(const quor::Variant& value) {
    if (!box || value.isNull()) return;
    if (value.type() == quor::Variant::Type::Bool) {
        box->SetValue(value.toBool());
        return;
    }
    // Numbers stand for the toolkit's states: 0 unchecked, 1 checked, 2 undetermined. Greater ones
    // are ignored.
    const unsigned state = value.toUInt();
    if (state <= wxCHK_UNDETERMINED) box->Set3StateValue(static_cast<wxCheckBoxState>(state));
}

quor::Variant SettingsPropertyCheckBox::getValue() const {
    if (!box) return defaultValue;
    const auto state = box->Get3StateValue();
    // Only the third state is stored as a number, 2. The others are stored as a bool, which
    // `setValue` reads back by its type.
    return state == wxCHK_UNDETERMINED ? quor::Variant(static_cast<int>(state))
                                       : quor::Variant(state == wxCHK_CHECKED);
}

} // namespace

std::shared_ptr<quor::SettingsProperty> CheckBoxSetting(CheckBox* box, const quor::String& key) {
    return std::make_shared<SettingsPropertyCheckBox>(key, box);
}

} // namespace qwx
