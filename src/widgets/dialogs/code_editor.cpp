#include "widgets/dialogs/code_editor.h"

#include <algorithm>
#include <utility>

#include <wx/fontenum.h>

#include "framework/base/translate.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/dialogs/call_tip_panel.h"
#include "widgets/graphics/smart_colour.h"
#include "widgets/graphics/theme.h"
#include "widgets/grid/model_grid.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/popups/transient_window.h"
#include "widgets/windows/app.h"

const wchar_t styledTextName[] = L"stcwindow";

namespace qwx {

namespace {

/// The colours are in the order of `EditorColour`.
constexpr struct {
    const char* light;
    const char* dark;
} palette[] = {
    {"System/Window", "System/Window"},
    {"System/ButtonFace", "System/ButtonFace"},
    {"System/WindowText", "System/WindowText"},
    {"Named/DodgerBlue", "Named/MediumAquamarine"},
    {"Named/Green", "#D69D85"},
    {"Named/DarkSlateGray", "#9CDCFE"},
    {"Named/DarkOrchid", "#B5CEA8"},
    {"Named/Red", "#F14C4C"},
    {"Named/SlateGray", "Named/Gold"},
    {"Named/DimGray", "#6A9955"},
    {"Named/Teal", "#DCDCAA"},
    {"Named/DarkGoldenRod", "#BEB7FF"},
    {"Named/Sienna", "#8CDCFE"},
    {"Named/Red", "#F14C4C"},
    {"Named/DarkGray", "System/ButtonFace"},
    {"Named/Gray", "Named/Gray"},
    {"#777777", "#999999"},
    {"#3367D1", "#264F78"},
    {"#AAAAAA", "#DADADA"},
};

wxColour colourOf(EditorColour colour) {
    const auto& [light, dark] = palette[int(colour)];
    return SmartColour(isDarkTheme() ? dark : light);
}

wxFont editorFont() {
    const wxFontInfo usual = wxFontInfo(10).Family(wxFONTFAMILY_TELETYPE);
    const wxString preferred = L"Consolas";
    if (!wxFontEnumerator::IsValidFacename(preferred)) return usual;
    return wxFontInfo(wxSize(7, 12)).Family(wxFONTFAMILY_TELETYPE).FaceName(preferred);
}

/// Shows in the status bar which key leaves the editor, as Tab adds blanks here.
void tellWayOut(bool isNeeded) {
    const quor::String text = isNeeded ? quor::translate("Ctrl+Tab leads to the next field") : quor::String();
    if (App* const app = App::instance()) app->showStatusText(text);
}

} // namespace

CodeEditor::CodeEditor(wxWindow* parent)
    : wxStyledTextCtrl(parent, wxID_ANY, wxDefaultPosition, wxDefaultSize, wxWANTS_CHARS | wxBORDER_NONE) {
    setUpFolding(*this);
    SetMarginWidth(0, 0);
    SetMarginWidth(1, 0);
    SetMouseDwellTime(500);
    for (const int key : {'Y', 'Z'}) CmdKeyAssign(key, wxSTC_KEYMOD_CTRL, 0); // handled by `onKeyDown`
    // Asks only for these events, as otherwise each change would be reported several times.
    SetModEventMask(wxSTC_MOD_INSERTTEXT | wxSTC_MOD_DELETETEXT);
    applyColours();
    systemColoursChanged().connect(this, &CodeEditor::applyColours);
    showBorder(false);
    gtk::letFilesThrough(*this);
    suggestions.filter = SuggestionFilter::All;

    Bind(wxEVT_KEY_DOWN, &CodeEditor::onKeyDown, this);
    Bind(wxEVT_STC_CHANGE, &CodeEditor::onChange, this);
    Bind(wxEVT_STC_UPDATEUI, &CodeEditor::onUpdateUI, this);
    Bind(wxEVT_SET_FOCUS, [this](wxFocusEvent& event) {
        event.Skip();
        showBorder(true);
        tellWayOut(true);
    });
    Bind(wxEVT_KILL_FOCUS, &CodeEditor::onKillFocus, this);
}

void CodeEditor::showBorder(bool focused) {
    gtk::setStyleSheet(*this, focused ? "scrolledwindow { border: 1px solid @theme_selected_bg_color; }"
                                      : "scrolledwindow { border: 1px solid @borders; }");
}

// ---- Colours

void CodeEditor::applyColours() {
    const wxColour background = colourOf(EditorColour::Background);
    SetBackgroundColour(background);
    StyleSetFont(wxSTC_STYLE_DEFAULT, editorFont());
    StyleSetForeground(wxSTC_STYLE_DEFAULT, colourOf(EditorColour::Text));
    StyleSetBackground(wxSTC_STYLE_DEFAULT, background);
    StyleClearAll(); // gives all styles the settings of the default one
    StyleSetForeground(wxSTC_STYLE_INDENTGUIDE, colourOf(EditorColour::Guide));
    StyleSetForeground(wxSTC_STYLE_FOLDDISPLAYTEXT, colourOf(EditorColour::Guide));
    SetCaretForeground(colourOf(EditorColour::Text));
    SetFoldMarginColour(true, colourOf(EditorColour::Margin));
    SetFoldMarginHiColour(true, colourOf(EditorColour::Margin));
    SetSelBackground(true, colourOf(EditorColour::Selection));
    SetSelForeground(false, colourOf(EditorColour::SelectedText)); // selected text keeps its colours
    IndicatorSetForeground(0, colourOf(EditorColour::Error));
    for (const auto& [style, colour] : styleColours) StyleSetForeground(style, colourOf(colour));
}

void CodeEditor::setStyleColour(int style, EditorColour colour) {
    styleColours[style] = colour;
    StyleSetForeground(style, colourOf(colour));
}

void setUpFolding(wxStyledTextCtrl& text) {
    constexpr int foldMargin = 2;
    text.SetMarginType(foldMargin, wxSTC_MARGIN_SYMBOL);
    text.SetMarginMask(foldMargin, int(wxSTC_MASK_FOLDERS));
    text.SetMarginWidth(foldMargin, 16);
    text.SetMarginSensitive(foldMargin, true);
    text.SetMarginLeft(0);
    text.SetMarginRight(0);
    text.SetFoldFlags(wxSTC_FOLDFLAG_LINEBEFORE_CONTRACTED | wxSTC_FOLDFLAG_LINEAFTER_CONTRACTED);
    text.SetTabWidth(4);
    text.SetIndent(4);
    text.SetUseTabs(false);
    text.SetTabIndents(true);
    text.SetBackSpaceUnIndents(true);

    text.MarkerDefine(wxSTC_MARKNUM_FOLDER, wxSTC_MARK_DOTDOTDOT, *wxBLACK, *wxBLACK);
    text.MarkerDefine(wxSTC_MARKNUM_FOLDEROPEN, wxSTC_MARK_ARROWDOWN, *wxBLACK, *wxBLACK);
    text.MarkerDefine(wxSTC_MARKNUM_FOLDERSUB, wxSTC_MARK_EMPTY, *wxBLACK, *wxBLACK);
    text.MarkerDefine(wxSTC_MARKNUM_FOLDEREND, wxSTC_MARK_DOTDOTDOT, *wxBLACK, *wxWHITE);
    text.MarkerDefine(wxSTC_MARKNUM_FOLDEROPENMID, wxSTC_MARK_ARROWDOWN, *wxBLACK, *wxWHITE);
    text.MarkerDefine(wxSTC_MARKNUM_FOLDERMIDTAIL, wxSTC_MARK_EMPTY, *wxBLACK, *wxBLACK);
    text.MarkerDefine(wxSTC_MARKNUM_FOLDERTAIL, wxSTC_MARK_EMPTY, *wxBLACK, *wxBLACK);

    text.Bind(wxEVT_STC_MARGINCLICK, [&text](wxStyledTextEvent& event) {
        const int line = text.LineFromPosition(event.GetPosition());
        const bool isHeader = text.GetFoldLevel(line) & wxSTC_FOLDLEVELHEADERFLAG;
        if (event.GetMargin() == foldMargin && isHeader) text.ToggleFold(line);
    });
}

// ---- Suggestions

void CodeEditor::startSuggestions(int start) {
    const int caret = GetCurrentPos();
    suggestionStart = start;
    suggestionAnchor = {ClientToScreen(PointFromPosition(caret)), wxSize(16, TextHeight(GetCurrentLine()))};
    suggestions.popupGrid().clearSelection();
    suggestions.showSuggestions(GetTextRange(start, caret), suggestionAnchor);
    hideCallTip();
}

void CodeEditor::updateSuggestions() {
    if (!suggestions.isPopupShown()) return;
    const int caret = GetCurrentPos();
    if (caret < suggestionStart) return suggestions.close();
    suggestions.showSuggestions(GetTextRange(suggestionStart, caret), suggestionAnchor);
}

void CodeEditor::insertSuggestion(const quor::String& text) {
    SetSelection(suggestionStart, std::max(suggestionStart, GetCurrentPos()));
    ReplaceSelection(text);
}

// ---- Call tips

wxPoint CodeEditor::callTipPlace(int position, int line) const {
    auto& text = const_cast<CodeEditor&>(*this); // for functions that aren't declared as constant
    const int x = text.PointFromPosition(position).x;
    const int y = text.PointFromPosition(GetLineEndPosition(line)).y + text.TextHeight(line);
    return ClientToScreen(wxPoint(x, y));
}

void CodeEditor::showCallTip(const quor::String& text, int position, CallTipPlace place) {
    callTipFollowsCaret = place == CallTipPlace::BelowCaret;
    const wxPoint corner =
        callTipPlace(position, callTipFollowsCaret ? GetCurrentLine() : LineFromPosition(position));
    if (isCallTipShown() && callTipText == text) return callTip->Move(corner);
    hideCallTip();
    callTipText = text;
    callTip = new TransientWindow(this, wxBORDER_NONE);
    callTip->setDestroyOnClose();
    callTip->SetSizerAndFit(
        SizerChain::vertical(0).add(new CallTipPanel(callTip.get(), text), 1, wxEXPAND).build());
    callTip->Move(corner);
    callTip->popup();
}

void CodeEditor::hideCallTip() {
    if (isCallTipShown()) callTip->dismiss();
}

bool CodeEditor::isCallTipShown() const {
    return callTip && callTip->IsShown();
}

// ---- Events

void CodeEditor::onKeyDown(wxKeyEvent& event) {
    const int key = event.GetKeyCode();
    if (key == 'Z' && event.GetModifiers() == wxMOD_CONTROL) {
        event.Skip(!isUnfinished()); // if skipped, the program's command runs
        if (isUnfinished()) Undo();
    } else if (key == 'Y' && event.GetModifiers() == wxMOD_CONTROL) {
        // Typing is redone only if it was undone after the last command.
        const bool isTyping = isUnfinished() || (CanRedo() && keptAtChange == keptTypings());
        event.Skip(!isTyping);
        if (isTyping) Redo();
    } else if (key == WXK_TAB && event.ControlDown()) {
        Navigate(event.ShiftDown() ? wxNavigationKeyEvent::IsBackward : wxNavigationKeyEvent::IsForward);
    } else if (key == WXK_ESCAPE) {
        suggestions.close();
        hideCallTip();
    } else if (suggestions.isPopupShown()) {
        suggestions.onKeyDown(event);
    } else if (key == WXK_CANCEL && isCallTipShown()) {
        hideCallTip();
    } else {
        event.Skip();
    }
}

void CodeEditor::onChange(wxStyledTextEvent& event) {
    event.Skip();
    keptAtChange = keptTypings();
    updateSuggestions();
    textChanged.emit();
}

void CodeEditor::onUpdateUI(wxStyledTextEvent& event) {
    event.Skip();
    const int caret = GetCurrentPos();
    if (std::exchange(lastCaret, caret) == caret) return;
    updateSuggestions();
    if (isCallTipShown() && callTipFollowsCaret)
        callTip->Move(callTip->GetPosition().x, callTipPlace(caret, GetCurrentLine()).y);
}

void CodeEditor::onKillFocus(wxFocusEvent& event) {
    tellWayOut(false);
    event.Skip();
    showBorder(false);
    const quor::Guard self(this);
    focusLost.emit();
    if (self.isAlive() && isUnfinished()) finish();
}

void CodeEditor::showText(const quor::String& text) {
    SetText(text);
    SetSavePoint();
}

void CodeEditor::finish() {
    SetSavePoint();
    editFinished.emit();
}

void CodeEditor::takeBack() {
    while (isUnfinished() && CanUndo()) Undo();
}

} // namespace qwx
