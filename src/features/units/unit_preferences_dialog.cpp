#include "features/units/unit_preferences_dialog.h"

#include "framework/base/translate.h"
#include "setup/model/setup.h"
#include "setup/model/unit_preferences.h"
#include "widgets/actions/help_id.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/buttons/button.h"
#include "widgets/dialogs/task_dialog.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/grid/grid_columns_setting.h"
#include "widgets/grid/header_view.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/check_box.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/run_guarded.h"

using quor::translate;

namespace {

constexpr int leastColumnWidth = 48;

} // namespace

UnitPreferencesDialog::UnitPreferencesDialog(wxWindow* parent, std::shared_ptr<Setup> openSetup)
    : Dialog(parent, translate("Unit Preferences"), wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER,
             "UnitPreferencesDialog"),
      setup(std::move(openSetup)),
      preferences(setup->part<UnitPreferences>()),
      grid(new qwx::ModelGridAuto(this)),
      autoApply(new qwx::CheckBox(this)),
      presets(new qwx::Button(this, FindThemedPng("drop-down"))) {
    setDestroyWhenEnded(true);
    grid->setModel(&preferences);
    const bool isEditable = setup->getSetupKind() != Setup::Kind::Locked;
    if (isEditable) grid->setEditorFactory(&preferences);
    autoApply->Enable(isEditable);
    presets->Enable(isEditable);
    grid->setResizeMargin(1);
    grid->setDeleteKeyEnabled(false);
    grid->setMinimumColumnWidth(leastColumnWidth);
    qwx::addHeaderView(*grid);
    quor::AssignHelpId("UnitPreferencesDialog/grid", grid);
    quor::AssignHelpId("UnitPreferencesDialog/autoApply", autoApply);
    quor::AssignHelpId("UnitPreferencesDialog/preset", presets);
    layOut();
    showAutoApply();

    preferences.changed.connect(this, &UnitPreferencesDialog::showAutoApply);
    presets->clicked.connect(this, &UnitPreferencesDialog::choosePreset);
    autoApply->clicked.connect(this, &UnitPreferencesDialog::setAutoApply);
}

UnitPreferencesDialog::~UnitPreferencesDialog() {
    grid->endEdit(true);
    grid->setEditorFactory(nullptr);
    grid->setModel(nullptr);
}

void UnitPreferencesDialog::layOut() {
    auto below = qwx::SizerChain::horizontal();
    below.add(autoApply, 1, wxALIGN_CENTRE_VERTICAL).add(presets);
    auto all = qwx::SizerChain::vertical();
    all.add(grid, 1, wxEXPAND).add(below, 0, wxEXPAND);
    setContent(all, {400, 350}, "UnitPreferencesDialog/geometry",
               {std::make_shared<qwx::GridColumnsSetting>(*grid, "UnitPreferencesDialog/grid/columns")});
}

void UnitPreferencesDialog::showAutoApply() {
    if (autoApply->GetValue() != preferences.isAutoApplied())
        autoApply->SetValue(preferences.isAutoApplied());
}

void UnitPreferencesDialog::choosePreset() {
    grid->endEdit(true);
    const auto apply = [this](UnitPreferences::Preset preset) {
        return [this, preset] { runGuarded(this, [&] { preferences.applyPreset(preset); }); };
    };
    qwx::MenuPopup menu;
    menu.append(translate("SI Units"), apply(UnitPreferences::Preset::SI));
    menu.append(translate("US Units"), apply(UnitPreferences::Preset::US));
    presets->PopupMenu(&menu, {0, presets->GetSize().y});
}

void UnitPreferencesDialog::setAutoApply(bool isOn) {
    const bool isNew = isOn && !preferences.isAutoApplied();
    if (!isNew || confirmAutoApply()) runGuarded(this, [&] { preferences.setAutoApply(isOn); });
    showAutoApply();
}

bool UnitPreferencesDialog::confirmAutoApply() {
    qwx::TaskDialogDescription question;
    question.title = translate("Confirm");
    question.icon = FindThemedPng("units.48x48");
    question.mainInstruction = translate("Automatically apply units?");
    question.content = translate(
        "This will not update the scaling / range of any existing gauges\n"
        "and they may not display as expected as a result.");
    question.commandLinks = {{.id = wxID_OK,
                              .label = translate("Apply"),
                              .icon = FindThemedPng("tick"),
                              .note = translate("Gauges will need to be manually updated.")}};
    question.buttons = {{.id = wxID_CANCEL, .label = translate("Cancel")}};
    return qwx::TaskDialog(this, question).ShowModal() != wxID_CANCEL;
}
