/*
 * Edits the setup's name in a single text field. A committed text is written with setSetupName(),
 * and showValues() reads it back with getSetupName(). The item of PAGE_ALL_SCREENS is the node of
 * this panel and also decides the length limit.
 */
#include "features/panels/setup_name_setup_panel.h"

#include "framework/base/translate.h"
#include "setup/model/setup.h"
#include "setup/model/setup_pages.h"
#include "widgets/inputs/text_edit.h"

SetupNameSetupPanel::SetupNameSetupPanel(wxWindow* parent)
    : DeviceSetupPanel(parent, "SetupNameSetupPanel"), name(controls.make<qwx::TextEdit>("setupNameEdit")) {
    constexpr int lettersInView = 40;
    // Sets the width only: at 7 pixels per letter the field is at least 280 wide.
    name->SetMinSize({lettersInView * name->GetCharWidth(), name->GetMinSize().y});
    name->committed.connect(
        this, [this](const quor::String& text) { write([&](Setup& setup) { setSetupName(setup, text); }); });

    auto page = qwx::SizerChain::vertical();
    page.add(new qwx::LabelDivider(body(), quor::translate("Setup Name")), 0, wxEXPAND);
    page.add(controls.label("setupNameInfo"), 0, wxEXPAND).add(name, 0, wxEXPAND);
    controls.setContent(page);
}

quor::RCPtr<SetupNode> SetupNameSetupPanel::findNode(Setup& setup) {
    return getPageItem(setup, PAGE_ALL_SCREENS);
}

void SetupNameSetupPanel::offer(const DisplayTypeInfo& display) {
    // Needs a setup, as the result of getSetup() is dereferenced.
    name->SetMaxLength(getPageItem(*getSetup(), PAGE_ALL_SCREENS) ? display.setupNameLength : 0);
}

void SetupNameSetupPanel::showValues(Setup& setup) {
    name->setText(getSetupName(setup));
}
