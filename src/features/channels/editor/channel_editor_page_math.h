/*
 * Declares the page that edits a maths channel: a script editor with a tool bar for inserting
 * text, a status line and a row of controls for each input. The page keeps the stored script apart
 * from the editor's text, and rebuilds its rows from the result of each check.
 */
#pragma once

#include <map>
#include <memory>

#include <wx/timer.h>

#include "features/channels/channel_editor_page.h"
#include "features/channels/page_controls.h"
#include "setup/channels/maths_channel.h"

class ChannelPicker;
class KeptUnitsLabel;
class SetupMathInfo;

namespace qtr {
class MathScriptPanel;
}
namespace qwx {
class Action;
class AuiToolBar;
class Button;
class Icon;
class IconLabel;
} // namespace qwx

/// Edits the script of a maths channel, and has a picker for each input. Typing checks the script, but
/// doesn't store it.
class ChannelEditorPageMath final : public ChannelEditorPage {
  public:
    explicit ChannelEditorPageMath(wxWindow* parent);
    ~ChannelEditorPageMath() override;

    void setConversionEditable(bool isEditable) override;

  private:
    // The windows are children of the page, so these plain pointers don't own them. layOutInputs()
    // drops the row and has its windows deleted later.
    struct InputRow {
        qwx::Label* label;
        ChannelPicker* picker;
        KeptUnitsLabel* units;
        qwx::IconLabel* error;
    };

    void addInsertActions();
    void addAction(const quor::String& label, const quor::String& tip, const qwx::Icon& icon,
                   std::function<void(const wxRect& tool)> run);
    void offerConstants(const wxRect& tool);
    void offerFunctions(const wxRect& tool);
    void offerChannels(const wxRect& tool);
    // The second text ends up after the caret.
    void insert(const quor::String& beforeCaret, const quor::String& behindCaret = {});
    void layOut();

    void refresh() override;
    void enableScript();
    void followSetup() override { check(); }
    void followChannelsOf(Setup* newSetup);
    quor::String script() const;
    void check();
    void showInputs(const MathScriptCheck& checked);
    void layOutInputs(const MathScriptCheck& checked);
    InputRow createRow(unsigned input);
    void apply();
    void applyIfTyped();

    PageControls controls{this, "ChannelEditorPageMath"};
    qwx::AuiToolBar* const toolBar;
    qtr::MathScriptPanel* const code;
    qwx::Button* const applyButton;
    qwx::IconLabel* const status;
    wxSizer* const inputTable;
    // The key is the number of the input, counted from 0.
    std::map<unsigned, InputRow> rows;
    std::vector<std::unique_ptr<qwx::Action>> actions;
    // The page doesn't keep the setup alive.
    std::weak_ptr<Setup> setup;
    // `code` holds a plain pointer to this object and must release it first.
    std::unique_ptr<SetupMathInfo> mathInfo;
    quor::RCPtr<SetupItem> loadedChannel;
    quor::String loadedScript; // the stored script; the editor may contain later changes
    // True while showInputs() fills the pickers, whose signals are then ignored.
    bool isShowingInputs = false;
    bool isScriptEditable = true;
    wxTimer checkTimer;
};
