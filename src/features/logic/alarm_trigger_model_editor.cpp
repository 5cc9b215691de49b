/*
 * Builds a panel with a grid of the alarm triggers and, below it, a three-state check box that
 * switches all of them at once, and registers this panel as the editor of the alarm page's
 * triggers. The constructor makes only the widgets, so setSetup must follow to bind a model. From
 * then on the model's signal leads to updateSelectAll, and a click on the box leads through setAll
 * to the model.
 */
#include "features/logic/alarm_trigger_model_editor.h"

#include "features/logic/alarm_trigger_model.h"
#include "screens/page_properties.h"
#include "setup/model/setup.h"
#include "widgets/actions/help_id.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/check_box.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/run_guarded.h"

AlarmTriggerModelEditor::AlarmTriggerModelEditor(wxWindow* parent)
    : Panel(parent),
      grid(new qwx::ModelGridAuto(this)),
      selectAll(new qwx::CheckBox(this, {}, wxCHK_3STATE)) {
    quor::AssignHelpId("alarmTriggerEditor/grid", grid);
    quor::AssignHelpId("alarmTriggerEditor/selectAll", selectAll);
    grid->setDeleteKeyEnabled(false);
    selectAll->clicked.connect(this, &AlarmTriggerModelEditor::setAll);

    constexpr int leastRows = 12;
    SetSizer(qwx::SizerChain::vertical(0)
                 .add(grid, 1, wxEXPAND | wxALL, qwx::defaultBorder())
                 .add(selectAll, 0, wxEXPAND)
                 .build());
    SetMinSize({-1, int(leastRows * grid->rowAxis().defaultItemSize())});
}

void AlarmTriggerModelEditor::setSetup(Setup& setup) {
    // Without this, the box would also follow the former model after a second call.
    if (model) model->changed.disconnect(this);
    model = &setup.part<AlarmTriggerModel>();
    grid->setModel(model.get());
    model->changed.connect(this, [this] { updateSelectAll(); });
    selectAll->Enable(setup.getSetupKind() != Setup::Kind::Locked);
    updateSelectAll();
}

void AlarmTriggerModelEditor::updateSelectAll() {
    if (!model) return;
    const int triggerCount = int(model->triggers().size());
    // With 5 rows, 2 triggers show the third state, 5 check the box and 0 clear it. A model
    // without rows clears it too.
    if (triggerCount > 0 && triggerCount != model->rowCount())
        selectAll->setMultiple();
    else
        selectAll->SetValue(triggerCount > 0);
}

void AlarmTriggerModelEditor::setAll(bool isOn) {
    if (!model) return;
    // The panel may be destroyed while the model changes, so no member may be used afterwards
    // without asking the guard.
    const quor::Guard self(this);
    runGuarded(this, [&] { model->setAll(isOn); });
    if (self.isAlive()) updateSelectAll(); // also if nothing was changed
}

void plugInAlarmTriggerEditor() {
    setPageTriggerEditor(PageTriggers::Alarm, [](wxWindow* parent, Setup& setup) {
        auto* const editor = new AlarmTriggerModelEditor(parent);
        editor->setSetup(setup);
        return editor;
    });
}
