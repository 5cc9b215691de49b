/*
 * Shows the name and firmware size of a package, and lets the user choose between embedded and
 * independent storage before loading it. The caller passes the initial choice and reads the result
 * through storage() and programAfterLoad(). Both depend on the radio buttons, and followStorage()
 * keeps the check box in step with them.
 */
#include "sim/packages/jwx_model_import_dialog.h"

#include "framework/base/translate.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/radio_button.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/sizer_chain.h"

using qwx::SizerChain;

namespace {

template <class Window>
Window* importControl(const std::string& key, Window* window) {
    return quor::withHelpId("JwxModelImportDialog/" + key, window);
}

} // namespace

// wxRB_GROUP starts a radio group that the next radio button joins, so `embedded` must be created
// before `independent`. The order of the members in the class decides this, not the order of this
// list.
JwxModelImportDialog::JwxModelImportDialog(wxWindow* parent, const JwModelPackageLocal::Package& package,
                                           FirmwareStorage initial)
    : Dialog(parent, quor::translate("Load JWX Model"), wxDEFAULT_DIALOG_STYLE, "JwxModelImportDialog"),
      embedded(importControl("embedded", new qwx::RadioButton(this, {}, wxRB_GROUP))),
      independent(importControl("independent", new qwx::RadioButton(this))),
      programs(importControl("programAfterLoad", new qwx::CheckBox(this))) {
    const auto explanation = [this](const char* key) {
        constexpr int width = 460;
        auto* const label = importControl(key, new qwx::Label(this));
        label->Wrap(width);
        label->SetMinSize({width, -1});
        return label;
    };
    // The grid has two columns, so addFact must add exactly one label and one field to fill a row.
    auto facts = SizerChain::flex(0, 2);
    const auto addFact = [&](const std::string& key, const quor::String& text) {
        facts.add(importControl(key + "Label", new qwx::Label(this)), 0, wxALIGN_CENTER_VERTICAL);
        auto* const field = importControl(key, new qwx::TextEdit(this, {}, wxTE_READONLY));
        field->setText(text);
        field->SetMinSize({340, -1});
        facts.add(field);
    };
    addFact("modelName", package.name);
    addFact("firmwareBytes", quor::toString(package.firmware.size()));

    (initial == FirmwareStorage::Embedded ? embedded : independent)->SetValue(true);
    for (qwx::RadioButton* const choice : {embedded, independent})
        choice->clicked.connect(this, &JwxModelImportDialog::followStorage);
    // Setting a radio button from code sends no click, so the check box is matched to the initial
    // choice here.
    followStorage();

    auto* const load = importControl("load", qwx::createOkButton(this));
    auto buttons = SizerChain::horizontal();
    buttons.addSpacer(0, 1).add(load).add(importControl("cancel", qwx::createCancelButton(this)));

    constexpr int indent = 24;
    auto content = SizerChain::vertical(2 * qwx::defaultBorder());
    content.add(explanation("confirmation")).add(facts);
    content.add(SizerChain::vertical().add(embedded).add(explanation("embeddedSummary"), 0, wxLEFT, indent));
    content.add(SizerChain::vertical()
                    .add(independent)
                    .add(explanation("independentSummary"), 0, wxLEFT, indent)
                    .add(programs, 0, wxLEFT, indent));
    setContent(content.add(buttons, 0, wxEXPAND), wxDefaultSize);
}

JwxModelImportDialog::FirmwareStorage JwxModelImportDialog::storage() const {
    return independent->GetValue() ? FirmwareStorage::Independent : FirmwareStorage::Embedded;
}

bool JwxModelImportDialog::programAfterLoad() const {
    return independent->GetValue() && programs->GetValue();
}

// Choosing embedded storage also clears the tick: programAfterLoad() is then false, and that value
// is written back. Returning to independent storage enables the box but leaves it unticked, so
// programming must be chosen again.
void JwxModelImportDialog::followStorage() {
    programs->Enable(independent->GetValue());
    programs->SetValue(programAfterLoad());
}
