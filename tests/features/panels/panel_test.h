/*
 * Gives page tests a setup, a frame with one page on it, and helpers that work its controls and
 * check the undo history. A test calls createSetup or open first, since the channel, history and
 * edit helpers use the newest setup and there is none before that. Helpers that change something
 * mostly end by settling, so that the page has caught up before the test reads it.
 */
#pragma once

#include <gtk/gtk.h>

#include "features/panels/lap_timing_setup.h"
#include "setup/pickers/channel_picker.h"
#include "support/edit_checks.h"
#include "support/modal_dialog_test.h"
#include "support/new_setup.h"
#include "widgets/actions/help_id.h"
#include "widgets/inputs/combo_box.h"
#include "widgets/inputs/radio_button.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/app.h"

/// Tests one page at a time, with a new setup that has the channels "Dial" and "Paddle".
class PanelTest : public ModalDialogTest {
  protected:
    // Destroys the page while the setups it shows still exist, as members are destroyed after this
    // body has run. The theme is reset so that a test that changed it does not affect the next.
    ~PanelTest() override {
        frame->DestroyChildren();
        qwx::App::useTheme(qwx::ThemeMode::Native);
    }

    /// Makes a new setup. Keeps the former one, which a page may still show.
    void createSetup(uint16_t displayType) {
        // Each setup is held by its own pointer, so a page's references to an earlier one stay
        // valid when the vector grows.
        opened.push_back(std::make_unique<NewSetup>(displayType, NewSetup::PlugIns{plugInLapTiming}));
        setup = opened.back()->setup;
        for (const char* const name : {"Dial", "Paddle"}) opened.back()->add(ChannelKind::Scalar, name);
        // In the program, the setup checks make these two channels.
        const SetupUndoScope scope(*setup, "Add");
        for (const char* const name : {"Speed Input", "Odometer"})
            if (setup->getDisplayType().hasOdometer && !setup->findChannelItem(name))
                addChannel(*setup, ChannelKind::Scalar, name)->insertValueT<bool>(VID_PREDEFINED, true);
        // Comes after the loop, because the speed input can be bound only once "Speed Input"
        // exists.
        LapTimingSetup(*setup).applyDefaultInputs();
    }

    template <class Panel>
    Panel* show() {
        frame->DestroyChildren();
        // The frame owns the panel as its parent and deletes it in DestroyChildren, so the
        // returned pointer is valid until the next show.
        auto* const panel = new Panel(frame);
        panel->setSetup(setup);
        settle();
        return panel;
    }
    template <class Panel>
    Panel* open(uint16_t displayType) {
        createSetup(displayType);
        return show<Panel>();
    }

    /// Returns all windows of a class, each one before those inside it.
    template <class Window>
    static std::vector<Window*> allIn(const wxWindow& parent) {
        std::vector<Window*> found;
        for (wxWindow* const child : parent.GetChildren()) {
            if (auto* const window = dynamic_cast<Window*>(child)) found.push_back(window);
            std::ranges::copy(allIn<Window>(*child), std::back_inserter(found));
        }
        return found;
    }
    /// Finds a control by the end of its help key.
    template <class Window = wxWindow>
    Window& control(const std::string& key, int skipped = 0) const {
        for (Window* const window : allIn<Window>(*frame))
            if (quor::helpIdOf(*window).ends_with("/" + key) && skipped-- == 0) return *window;
        throw std::runtime_error("No control " + key);
    }
    bool isOn(const std::string& key) const { return control<qwx::RadioButton>(key).GetValue(); }
    quor::String textOf(const std::string& key, int skipped = 0) const {
        return editOf(control(key, skipped)).text();
    }

    // Clicks near the left edge at half height, where the box is drawn, since the middle of a wide
    // control may be empty.
    void tick(const wxWindow& box) { click(box, {10, box.GetSize().y / 2}); }
    void tick(const std::string& key) { tick(control(key)); }
    /// Chooses a radio button that opens a dialog.
    void choose(const std::string& key) {
        auto& button = control<qwx::RadioButton>(key);
        button.SetValue(true);
        // SetValue changes the state without sending an event, so the click is announced by hand.
        button.clicked.emit();
    }
    void enter(wxWindow& field, std::string_view text) {
        typeOver(editOf(field), text);
        // Return commits the text that has been typed.
        press(WXK_RETURN);
    }
    void pick(const std::string& key, const char* name, int skipped = 0) {
        control<ChannelPicker>(key, skipped).setChannelFromList(name);
    }

    /// Checks that the edit is one undo step with this name.
    testing::AssertionResult isStep(const char* name, const std::function<void()>& edit) {
        quor::String last;
        testing::AssertionResult result = isOneUndoStep(*setup, [&] {
            edit();
            // Read directly after the edit, while it is still the current step and before
            // isOneUndoStep continues with its own checks.
            last = history().getText({int(history().position()), 0});
        });
        settle();
        // A failed step check is passed on unchanged. The name matters only when there was exactly
        // one step.
        return !result || last == name ? result
                                       : testing::AssertionFailure() << "It is called " << last.toUtf8();
    }
    void undo() {
        history().undo();
        settle();
    }
    void edit(const std::function<void()>& change) {
        {
            // The inner block closes the undo scope before settling, so the page updates from the
            // finished change.
            const SetupUndoScope scope(*setup, "Edit");
            change();
        }
        settle();
    }

    quor::CommandHistory& history() const { return opened.back()->history; }
    UnifiedChannel* channel(const char* name) const { return opened.back()->channels.findByName(name); }
    quor::RCPtr<SetupItem> manager() const { return setup->getEventManagerItem(); }

    std::vector<std::unique_ptr<NewSetup>> opened;
    std::shared_ptr<::Setup> setup;
    std::string told;

  private:
    // Takes either a text edit or a control that contains one, so textOf and enter work with both.
    static qwx::TextEdit& editOf(wxWindow& field) {
        auto* const itself = dynamic_cast<qwx::TextEdit*>(&field);
        return itself ? *itself : *findIn<qwx::TextEdit>(field);
    }
};
