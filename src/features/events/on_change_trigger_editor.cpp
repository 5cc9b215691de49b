/*
 * Shows the channels that trigger the screen in a grid, with two time fields below it, and opens a
 * popup in which the channels are chosen. Editor and popup share one model, so moves made in the
 * popup appear in the grid before they are applied; accepting writes them to the setup, cancelling
 * takes them back. The times don't wait for that: each committed number goes to the setup at once
 * and is then read back. The windows can outlive the model, so whatever refers to it is detached
 * before the model is destroyed.
 */
#include "features/events/on_change_trigger_editor.h"

#include "features/channels/milliseconds.h"
#include "framework/base/translate.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/frames/dialog.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/double_edit.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/run_guarded.h"

using qwx::SizerChain;

namespace {

class OnChangeTriggerEditorPopup final : public qwx::Dialog {
  public:
    OnChangeTriggerEditorPopup(wxWindow* parent, OnChangeTriggerModel& triggers)
        : Dialog(parent, quor::translate("Select On Change Triggers"),
                 wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER),
          model(&triggers),
          selector(new ChannelSelectorPanel(this)) {
        selector->setSelector(&triggers);
        qwx::Button* const ok = qwx::createOkButton(this);
        qwx::Button* const cancel = qwx::createCancelButton(this);
        quor::AssignHelpId("OnChangeTriggerEditorPopup/ok", ok);
        quor::AssignHelpId("OnChangeTriggerEditorPopup/cancel", cancel);
        auto buttons = SizerChain::horizontal();
        buttons.addSpacer(0, 1).add(ok).add(cancel);
        // The popup isn't modal and nobody deletes it explicitly, so it destroys itself after it
        // has ended.
        setDestroyWhenEnded(true);
        setContent(SizerChain::vertical().add(selector, 1, wxEXPAND).add(buttons, 0, wxEXPAND), {480, 640},
                   "OnChangeTriggerEditorPopup/geometry");
    }

    // Closes only if the moves could be written. If `apply` throws, the popup stays open with the
    // moves still pending, so the user can correct the selection.
    void accept() override {
        const quor::Guard self(this);
        if (hasEnded() || runGuarded(this, [this] { model->apply(); }) || !self.isAlive()) return;
        selector->setSelector(nullptr);
        Dialog::accept();
    }

    // The check for an ended popup matters because the editor's destructor also calls this,
    // possibly for a popup that has closed but still exists.
    void cancel() override {
        if (hasEnded()) return;
        selector->setSelector(nullptr);
        // The list is shared, so this also takes the pending moves out of the editor's grid.
        if (model) model->revert();
        Dialog::cancel();
    }

  private:
    const quor::GuardedPtr<OnChangeTriggerModel> model;
    ChannelSelectorPanel* const selector;
};

} // namespace

OnChangeTriggerEditor::OnChangeTriggerEditor(wxWindow* parent, Setup& setup) : Panel(parent), model(setup) {
    using Editor = qwx::GenericModelEditor;
    list.setIcon(Editor::Action::Custom1, FindThemedPng("cog"));
    wxSizer* const triggers =
        list.create(this, Editor::Custom1Button | Editor::ButtonsBelow | Editor::Sortable);
    list.setModel(&model.selectedModel());
    constexpr int shownRows = 8;
    // At least eight rows of default height are visible; -1 leaves the width open.
    list.grid().SetMinSize({-1, shownRows * int(list.grid().rowAxis().defaultItemSize())});
    quor::AssignHelpId("OnChangeTriggerEditor/grid", &list.grid());
    quor::AssignHelpId("OnChangeTriggerEditor/editButton", list.button(Editor::Action::Custom1));
    list.button(Editor::Action::Custom1)->clicked.connect(this, &OnChangeTriggerEditor::openPopup);

    initialDelay =
        createTimeEdit("OnChangeTriggerEditor/initialDelayEdit", &OnChangeTriggerModel::setInitialDelay);
    revertTimeout =
        createTimeEdit("OnChangeTriggerEditor/revertTimeoutEdit", &OnChangeTriggerModel::setRevertTimeout);
    auto times = SizerChain::flex(0, 2);
    for (const auto& [key, edit] : {std::pair("OnChangeTriggerEditor/initialDelayLabel", initialDelay),
                                    {"OnChangeTriggerEditor/revertTimeoutLabel", revertTimeout}}) {
        auto* const label = new qwx::Label(this);
        quor::AssignHelpId(key, label);
        label->SetFont(GetFont().Scaled(0.95F));
        times.add(label, 0, wxALIGN_CENTRE_VERTICAL).add(edit, 0, wxEXPAND);
    }
    SetSizer(SizerChain::vertical().add(triggers, 1, wxEXPAND).add(times.growColumn(1), 0, wxEXPAND).build());
    model.changed.connect(this, &OnChangeTriggerEditor::showTimes);
    showTimes();
}

/// The windows are deleted after the model, so they have to release it here.
OnChangeTriggerEditor::~OnChangeTriggerEditor() {
    if (popup) popup->cancel();
    initialDelay->valueCommitted.disconnect(this);
    revertTimeout->valueCommitted.disconnect(this);
    list.grid().setModel(nullptr);
}

// The field takes seconds, while the model counts whole milliseconds in 16 bits; `set` is the
// model's setter for this time.
qwx::DoubleEdit* OnChangeTriggerEditor::createTimeEdit(const char* helpKey,
                                                       void (OnChangeTriggerModel::*set)(uint16_t)) {
    auto* const edit = new qwx::DoubleEdit(this);
    quor::AssignHelpId(helpKey, edit);
    edit->setMinimum(0);
    // 65535 / 1000 = 65.535 seconds, the longest time that fits the model's type.
    edit->setMaximum(UINT16_MAX / 1000.0);
    edit->valueCommitted.connect(this, [this, set](double seconds) {
        const quor::Guard self(this);
        runGuarded(this, [&] { (model.*set)(toMilliseconds<uint16_t>(seconds)); });
        // Shows what was really stored. If the revert timeout is 1000 ms and the user enters 0.5,
        // the model raises 500 to 1000 and nothing changes, so `changed` isn't emitted and only
        // this call replaces the 0.5 with 1.
        if (self.isAlive()) showTimes();
    });
    return edit;
}

void OnChangeTriggerEditor::showTimes() {
    initialDelay->setValue(model.initialDelay() / 1000.0);
    revertTimeout->setValue(model.revertTimeout() / 1000.0);
}

void OnChangeTriggerEditor::openPopup() {
    // A popup that has ended may not be destroyed yet, so it counts as none. An open one is
    // brought to the front instead of opening a second one on the same model.
    if (!popup || popup->hasEnded()) popup = new OnChangeTriggerEditorPopup(this, model);
    popup->Show();
    popup->Raise();
}
