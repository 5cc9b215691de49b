/*
 * Connects a Scintilla editor with the names of a maths provider: it colours the script, offers a
 * list of suggestions, and shows help for functions. The provider's MathInfo is turned into word
 * lists for the colours, and the text before the caret decides what is suggested and which call
 * tip fits. A typed character first ends an open suggestion, then may begin a new one, and then
 * updates the call tip. Filtering, ending and inserting all depend on `suggested`, so it has to
 * describe the list that is shown.
 */
#include "maths/math_script_panel.h"

#include <algorithm>
#include <utility>

#include "framework/base/characters.h"
#include "maths/setup_script.h"
#include "widgets/dialogs/code_editor.h"
#include "widgets/layout/sizer_chain.h"

namespace qtr {

using quor::String;
using qwx::EditorColour;

namespace {

/// In the order of `ScriptStyle`.
constexpr EditorColour styleColours[] = {
    EditorColour::Text,        EditorColour::QuotedName, EditorColour::Unit,     EditorColour::Number,
    EditorColour::UnknownName, EditorColour::Operator,   EditorColour::Comment,  EditorColour::Function,
    EditorColour::Constant,    EditorColour::Variable,   EditorColour::Variable, EditorColour::Variable,
};

} // namespace

MathScriptPanel::MathScriptPanel(wxWindow* parent) : Panel(parent), editor(new qwx::CodeEditor(this)) {
    // With the container lexer, Scintilla doesn't colour the text itself but sends
    // wxEVT_STC_STYLENEEDED, which colourUpTo() answers.
    editor->SetLexer(wxSTC_LEX_CONTAINER);
    for (int style = 0; style < int(std::size(styleColours)); ++style)
        editor->setStyleColour(style, styleColours[style]);
    editor->SetWrapMode(wxSTC_WRAP_WORD);
    editor->SetUseHorizontalScrollBar(false);
    editor->SetMinSize({200, 80});
    SetSizerAndFit(qwx::SizerChain::vertical(0).add(editor, 1, wxEXPAND).build());

    editor->suggestions.filter = qwx::SuggestionFilter::AllWithoutText;
    editor->suggestions.setModel(&suggestionModel);
    editor->suggestions.matches = [this](const String& typed, const quor::ModelIndex& index) {
        return isSuggestedFor(typed, index);
    };
    editor->suggestions.accepted.connect(this, &MathScriptPanel::insertSuggestion);
    // No call tip should appear if the list has closed because the user has gone to another control.
    editor->suggestions.closed.connect(this, [this] {
        // Waits until the current event is done, so that the focus has its new place when it is
        // checked.
        CallAfter([this] {
            if (editor->HasFocus()) updateCallTip();
        });
    });
    editor->Bind(wxEVT_STC_STYLENEEDED,
                 [this](wxStyledTextEvent& event) { colourUpTo(event.GetPosition()); });
    editor->Bind(wxEVT_STC_CHARADDED, &MathScriptPanel::onCharAdded, this);
    editor->Bind(wxEVT_KEY_DOWN, &MathScriptPanel::onKeyDown, this);
    editor->Bind(wxEVT_STC_DWELLSTART, &MathScriptPanel::onDwell, this);
    editor->Bind(wxEVT_STC_DWELLEND, [this](wxStyledTextEvent&) { editor->hideCallTip(); });
    editor->Bind(wxEVT_LEAVE_WINDOW, &MathScriptPanel::onPointerLeft, this);
}

// ---- Names in scripts

void MathScriptPanel::setMathInfoProvider(const MathInfoProvider* newProvider) {
    // Disconnects first, so that the old provider can't refresh the panel any more. With null,
    // refreshMathInfo() leaves the word lists empty.
    providerChanges.disconnect();
    provider = newProvider;
    if (provider)
        providerChanges = provider->mathInfoChanged.connect(this, &MathScriptPanel::refreshMathInfo);
    refreshMathInfo();
}

void MathScriptPanel::refreshMathInfo() {
    info = provider ? provider->getMathInfo() : nullptr;
    words = {};
    if (info) {
        for (const MathConstant& constant : info->constants) words.constants.insert(constant.name.toUtf8());
        if (info->functions)
            for (const MathFunctionPtr& function : info->functions->rows())
                if (function->enabled) words.functions.insert(function->name.toUtf8());
    }
    // The text hasn't changed, but the known names may have, so all of it is coloured again; -1
    // stands for the end.
    editor->Colourise(0, -1);
    mathInfoRefreshed.emit();
}

// Several functions can have the same name; their texts are joined with an empty line in between.
// Disabled ones are left out, as if they were unknown.
String MathScriptPanel::functionHelpText(const String& name) const {
    String text;
    if (!info || !info->functions) return text;
    for (const MathFunctionPtr& function : info->functions->rows()) {
        if (!function->enabled || function->name != name) continue;
        if (!text.empty()) text += "\n";
        text += function->signature + "\n";
        if (!function->description.empty()) text += "\n" + function->description + "\n";
    }
    return text;
}

/// Colours whole lines, so that no word is cut.
void MathScriptPanel::colourUpTo(int position) {
    const int start = editor->PositionFromLine(editor->LineFromPosition(editor->GetEndStyled()));
    const int end = editor->PositionFromLine(editor->LineFromPosition(position) + 1);
    if (end <= start) return;
    // The style just before the first line is passed on, so that scriptStyles() can continue what
    // began on an earlier line.
    const auto before = start == 0 ? ScriptStyle::Other : ScriptStyle(editor->GetStyleAt(start - 1));
    const wxCharBuffer text = editor->GetTextRangeRaw(start, end);
    std::string styles = scriptStyles({text.data(), text.length()}, before, words);
    editor->StartStyling(start);
    editor->SetStyleBytes(int(styles.size()), styles.data());
}

// ---- Suggestions

std::string MathScriptPanel::textBeforeCaret() const {
    // Takes raw bytes, because the editor's positions count bytes and not characters.
    const wxCharBuffer text = editor->GetTextRangeRaw(0, editor->GetCurrentPos());
    return {text.data(), text.length()};
}

void MathScriptPanel::suggest(Reason reason) {
    ScriptSuggestions found = suggestionsAtEnd(textBeforeCaret(), info.get());
    // A typed quote or bracket only opens a list for a channel name or units; identifiers are
    // suggested only when the key is pressed.
    const bool isWanted = found.kind != ScriptWord::Identifier || reason == Reason::KeyPressed;
    if (!provider || found.kind == ScriptWord::None || !isWanted) return;
    // Has to be set before startSuggestions(), as isSuggestedFor() reads the kind when the list is
    // filtered.
    suggested = std::move(found);
    quor::StandardItemModel::Container rows;
    for (const String& text : suggested.texts) rows.emplace_back(new quor::StandardModelItem(text));
    suggestionModel.assign(std::move(rows));
    editor->startSuggestions(suggested.start);
}

/// True if a suggestion fits the typed text. Names of functions have to begin with the text: typing "x +"
/// must not insert "exp +".
bool MathScriptPanel::isSuggestedFor(const String& typed, const quor::ModelIndex& index) const {
    const wxString word = typed.Lower(), suggestion = suggestionModel.getText(index).Lower();
    // Channel names and units fit if they contain the text anywhere: "olt" finds "Voltage".
    return suggested.kind == ScriptWord::Identifier ? suggestion.StartsWith(word) : suggestion.Contains(word);
}

bool MathScriptPanel::endsSuggestedWord(wchar_t typed) const {
    // Channel names and units can contain other signs, so only the closing one ends them. An
    // identifier ends at the first character that isn't a letter, a digit or an underscore.
    switch (suggested.kind) {
        case ScriptWord::ChannelName:
            return typed == '\'';
        case ScriptWord::Units:
            return typed == ']';
        default:
            return !quor::isAlpha(typed) && !quor::isDigit(typed) && typed != '_';
    }
}

/// Returns a suggestion as it is written in scripts, without the opening sign that is already there.
String MathScriptPanel::writtenForm(const String& suggestion) const {
    switch (suggested.kind) {
        case ScriptWord::ChannelName:
            return quoteChannelName(suggestion).Mid(1);
        case ScriptWord::Units:
            return suggestion + "]";
        default:
            return suggestion;
    }
}

/// Puts the selected suggestion in place of the word that the typed character has ended, unless that word is
/// itself a suggestion.
void MathScriptPanel::acceptBefore(wchar_t typed) {
    auto& suggestions = editor->suggestions;
    // The typed character is already in the text. For channel names and units it is the closing
    // sign, which writtenForm() includes; for an identifier it comes after the word, so it is
    // compared and put back separately.
    const String sign = suggested.kind == ScriptWord::Identifier ? String(wxString(typed)) : String();
    const String written = editor->GetTextRange(suggested.start, editor->GetCurrentPos());
    // With "exp" selected in the list, "exp(" is whole and only closes the list, while "ex("
    // becomes "exp(".
    const bool isWhole = std::ranges::any_of(
        suggested.texts, [&](const String& text) { return writtenForm(text) + sign == written; });
    if (isWhole || !suggestions.currentSuggestion().isValid()) return suggestions.close();
    suggestions.acceptCurrent();
    editor->ReplaceSelection(sign);
}

void MathScriptPanel::insertSuggestion(const quor::ModelIndex& index) {
    editor->insertSuggestion(writtenForm(suggestionModel.getText(index)));
}

// ---- Call tips

void MathScriptPanel::updateCallTip() {
    isHintShown = false;
    // An open list has priority. Once it closes, its signal leads back here.
    if (editor->suggestions.isPopupShown()) return editor->hideCallTip();
    const auto call = openCallAtEnd(textBeforeCaret());
    if (!call) return editor->hideCallTip();
    const String help = functionHelpText(call->name);
    if (!help.empty()) editor->showCallTip(help, call->start);
}

void MathScriptPanel::insertAtCaret(const quor::String& text) {
    editor->ReplaceSelection(text);
}

// The places are byte offsets in the script, like the editor's positions, so the names have to
// come from the text that is shown now.
void MathScriptPanel::setFunctionHints(std::vector<MathTokenRecord> names) {
    explainedNames = std::move(names);
}

void MathScriptPanel::onDwell(wxStyledTextEvent& event) {
    const int position = event.GetPosition();
    // The end is exclusive: for a name at offset 4 with length 3, the positions 4 to 6 match.
    const auto found = std::ranges::find_if(explainedNames, [&](const MathTokenRecord& name) {
        const auto& [offset, length] = name.place;
        return name.kind == MathOp::Call && position >= offset && position < offset + length;
    });
    if (found == explainedNames.end()) return;
    const String help = functionHelpText(found->text);
    if (help.empty()) return;
    editor->showCallTip(help, position, qwx::CallTipPlace::BelowPosition);
    isHintShown = true;
}

/// Hides the explanation when the pointer leaves the editor.
void MathScriptPanel::onPointerLeft(wxMouseEvent& event) {
    event.Skip();
    // The flag is set by onDwell() and cleared by updateCallTip(), so a tip for the call at the
    // caret stays.
    if (std::exchange(isHintShown, false)) editor->hideCallTip();
}

// ---- Typing

void MathScriptPanel::onCharAdded(wxStyledTextEvent& event) {
    event.Skip();
    const auto typed = wchar_t(event.GetKey());
    // Comes first, as the character can end one word and begin the next: after an identifier, "["
    // closes its list and may then open one with units.
    if (editor->suggestions.isPopupShown() && endsSuggestedWord(typed)) acceptBefore(typed);
    if (typed == '\n') return indentLikeLineAbove();
    if (!editor->suggestions.isPopupShown() && (typed == '\'' || typed == '[')) suggest(Reason::NameBegun);
    updateCallTip();
}

void MathScriptPanel::indentLikeLineAbove() {
    const int line = editor->GetCurrentLine();
    const int indentation = line > 0 ? editor->GetLineIndentation(line - 1) : 0;
    if (indentation == 0) return;
    editor->SetLineIndentation(line, indentation);
    // Moves the caret behind the new indentation, where typing goes on.
    editor->GotoPos(editor->GetLineIndentPosition(line));
    updateCallTip();
}

void MathScriptPanel::onKeyDown(wxKeyEvent& event) {
    // Other keys are passed on with Skip(). Ctrl+Space isn't, so it types no space.
    if (event.GetKeyCode() != WXK_SPACE || event.GetModifiers() != wxMOD_CONTROL) return event.Skip();
    suggest(Reason::KeyPressed);
    updateCallTip();
}

} // namespace qtr
