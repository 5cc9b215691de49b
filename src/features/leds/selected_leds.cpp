#include "features/leds/selected_leds.h"

#include <vector>

#include "setup/pickers/channel_picker.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/app.h"
#include "widgets/windows/window_nesting.h"

quor::RCPtr<quor::Property> propertyOfSelectedLeds(const quor::ModelIndex& edited,
                                                   quor::ModelEditorHost* host,
                                                   const LedProperty& propertyOf) {
    quor::RCPtr<quor::Property> property = propertyOf(edited.row());
    const auto* const grid = dynamic_cast<const qwx::AbstractModelGrid*>(host);
    if (!property || !grid || !grid->modelSelection().contains(edited)) return property;
    std::vector<quor::RCPtr<quor::Property>> members;
    std::vector<quor::Property*> pointers;
    for (const int row : grid->modelSelection().rows()) {
        if (!grid->modelSelection().contains({row, edited.column()})) continue;
        members.push_back(row == edited.row() ? property : propertyOf(row));
        if (members.back()) pointers.push_back(members.back().get());
    }
    if (pointers.size() < 2) return property;
    const quor::RCPtr<quor::Property> common = property->createMultiProperty(pointers);
    return common ? common : property;
}

void endEditByEnter(wxWindow* editor, quor::ModelEditorHost* host) {
    auto* const grid = dynamic_cast<qwx::AbstractModelGrid*>(host);
    if (!editor || !grid) return;
    // Once the property has taken the value. Tab has opened the next cell by then.
    const auto end = [grid](auto* part) {
        qwx::App::postToMainThread(part, [grid, part] {
            if (grid->openEditor() && qwx::isInside(part, grid->openEditor())) grid->endEdit(true);
        });
    };
    if (auto* const field = dynamic_cast<qwx::TextEdit*>(editor))
        field->enterPressed.connect([field, end] { end(field); });
    if (auto* const picker = dynamic_cast<ChannelPicker*>(editor))
        picker->channelChanged.connect([picker, end] { end(picker); });
    for (wxWindow* const part : editor->GetChildren()) endEditByEnter(part, host);
}
