/*
 * Holds what the logic pages have in common: the table over a SensorEntryModel, the time fields
 * and one route for edits. A committed time goes through edit(), which writes it under runGuarded
 * and then reloads, so the fields return to the stored value if the write fails. The column widths
 * are loaded when a derived constructor calls restoreColumns, and saved in the destructor.
 */
#include "features/logic/logic_editor_page.h"

#include "features/logic/logic_channel_info.h"
#include "features/logic/sensor_entry_model.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/label.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/double_edit.h"
#include "widgets/windows/run_guarded.h"

using Editor = ItemTable::Editor;

LogicEditorPage::LogicEditorPage(wxWindow* parent, std::unique_ptr<SensorEntryModel> model,
                                 const quor::String& stateKey)
    : ChannelEditorPage(parent),
      table(new ItemTable(this, std::move(model),
                          Editor::AddButton | Editor::RemoveButton | Editor::Header | Editor::ButtonsBelow |
                              Editor::EditOnTyping)) {
    table->grid().setMinimumColumnWidth(48);
    table->grid().setResizeMargin(1);
    table->grid().SetMinSize({300, 200}); // otherwise the page couldn't be narrower than the columns
    settings.append(table->editor().stateSetting(stateKey));
}

LogicEditorPage::~LogicEditorPage() {
    settings.saveToApp();
}

void LogicEditorPage::restoreColumns() {
    settings.loadFromApp();
}

SensorEntryModel& LogicEditorPage::entries() const {
    // The cast holds because the constructor accepts no other kind of model.
    return static_cast<SensorEntryModel&>(table->model());
}

void LogicEditorPage::setChannel(Channel* newChannel) {
    // LogicEditor sets the same channel again on each refresh, which must not end an edit or clear
    // the selection. For another channel, both happen before the switch, while the table still has
    // the old rows.
    if (newChannel != channel()) {
        table->grid().endEdit(false);
        table->selectNone();
    }
    ChannelEditorPage::setChannel(newChannel);
}

void LogicEditorPage::refresh() {
    entries().setChannel(channelItem());
}

void LogicEditorPage::edit(const std::function<void()>& change) {
    if (!mayWrite()) return;
    // The change may lead to the deletion of this page, so no member is used before the guard was
    // asked.
    const quor::Guard self(this);
    runGuarded(this, change);
    if (self.isAlive()) reload();
}

wxWindow* LogicEditorPage::createDivider(std::string_view helpKey) {
    auto* const divider = new qwx::LabelDivider(this);
    quor::AssignHelpId(helpKey, divider);
    return divider;
}

wxWindow* LogicEditorPage::createLabel(std::string_view helpKey) {
    auto* const label = new qwx::Label(this);
    quor::AssignHelpId(helpKey, label);
    return label;
}

qwx::DoubleEdit* LogicEditorPage::createTimeEdit(std::string_view helpKey, std::function<void(double)> set) {
    auto* const timeEdit = new qwx::DoubleEdit(this);
    timeEdit->setDecimals(3);
    timeEdit->setMinimum(0);
    timeEdit->setMaximum(LogicChannelInfo::longestTime);
    quor::AssignHelpId(helpKey, timeEdit);
    timeEdit->valueCommitted.connect(
        this, [this, set = std::move(set)](double seconds) { edit([&] { set(seconds); }); });
    return timeEdit;
}

void LogicEditorPage::showTime(qwx::DoubleEdit& timeEdit, double seconds) {
    if (timeEdit.value() != seconds) timeEdit.setValue(seconds);
}
