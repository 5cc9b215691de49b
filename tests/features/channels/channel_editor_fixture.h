/*
 * Gives the channel editor tests a window with an editor on a new setup, and helpers that act on
 * it like a user. Controls are found by the end of their help key through the member editor, so a
 * test that replaces the editor must set that pointer before it calls control() or grid(). The
 * helpers that change something call settle() at the end, so the checks after them see the updated
 * window.
 */
#pragma once

#include <gmock/gmock.h>

#include "features/channels/channel_editor_page.h"
#include "features/channels/editor/channel_editor.h"
#include "setup/channels/setup_channel.h"
#include "support/edit_checks.h"
#include "support/modal_dialog_test.h"
#include "support/new_setup.h"
#include "widgets/actions/help_id.h"
#include "widgets/grid/model_grid.h"

/// Returns the name of the last undo step.
inline std::string lastStep(const quor::CommandHistory& history) {
    return history.getText(history.currentIndex()).toUtf8();
}

/// An editor that shows the channel "Oil", which scales "Volts".
class ChannelEditorFixture : public ModalDialogTest, protected NewSetup {
  protected:
    explicit ChannelEditorFixture(uint16_t displayType = DISPLAY_JW24, PlugIns plugIns = {})
        : NewSetup(displayType, plugIns) {
        frame->SetClientSize(1100, 900);
        frame->Move(0, 0);
        channels.setPrimarySource(oil, &volts);
        editor->setSetup(setup);
        editor->setChannel(&oil);
        settle();
    }
    // The windows go first, while the setup that they show still exists: the base classes are
    // destroyed after this body.
    ~ChannelEditorFixture() override { frame->DestroyChildren(); }

    // Searches depth first and returns null if nothing fits. The slash makes the key match as a
    // whole, so "units" doesn't find "baseUnits". A window with the right key but another type is
    // passed over, and its children are still searched.
    template <class Window = wxWindow>
    static Window* findByKey(wxWindow& parent, const std::string& key) {
        for (wxWindow* const child : parent.GetChildren()) {
            if (auto* const found = dynamic_cast<Window*>(child);
                found && quor::helpIdOf(*child).ends_with("/" + key))
                return found;
            if (auto* const found = findByKey<Window>(*child, key)) return found;
        }
        return nullptr;
    }
    /// Finds a control by the end of its help key, first on the current page.
    template <class Window = wxWindow>
    Window& control(const std::string& key) {
        Window* found = editor->currentPage() ? findByKey<Window>(*editor->currentPage(), key) : nullptr;
        if (!found) found = findByKey<Window>(*editor, key);
        if (!found) throw std::runtime_error("No control " + key);
        return *found;
    }
    // Needs a current page, and takes the first grid on it if none has the key "sensorList".
    qwx::AbstractModelGrid& grid() {
        auto* const named = findByKey<qwx::AbstractModelGrid>(*editor->currentPage(), "sensorList");
        return *(named ? named : findIn<qwx::AbstractModelGrid>(*editor->currentPage()));
    }

    void convertTo(ScalingKind kind) {
        convertChannel(oil, kind);
        settle();
    }
    void replaceText(wxWindow& edit, std::string_view text) {
        typeOver(edit, text);
        press(WXK_RETURN);
        settle();
    }
    void clickCell(int row, int column, int button = wxMOUSE_BTN_LEFT) {
        const wxRect cell = grid().cellClientRect(row, column);
        click(grid().viewport(), cell.GetPosition() + cell.GetSize() / 2, button);
    }
    void typeIntoCell(int row, int column, std::string_view text) {
        clickCell(row, column);
        // A click alone may not open the cell editor, and F2 is pressed only in that case.
        if (!grid().openEditor()) press(WXK_F2);
        typeOver(text);
        press(WXK_RETURN);
        settle();
    }
    void undo() {
        history.undo();
        settle();
    }

    UnifiedChannel& volts = add(ChannelKind::Scalar, "Volts");
    UnifiedChannel& oil = add(ChannelKind::Scalar, "Oil");
    ChannelEditor* editor = new ChannelEditor(frame);
    std::string message;
};
