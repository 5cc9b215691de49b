#pragma once

#include <memory>
#include <vector>

#include "framework/models/standard_item_model.h"
#include "maths/math_parser.h"
#include "maths/script_colours.h"
#include "maths/script_suggestions.h"
#include "widgets/windows/panel.h"

class wxKeyEvent;
class wxMouseEvent;
class wxStyledTextEvent;

namespace qwx {
class CodeEditor;
}

namespace qtr {

/// Edits a maths script: colours it, suggests the names and units that it may use, and explains functions.
/// Whether the script is right is up to the page around it.
class MathScriptPanel final : public qwx::Panel {
  public:
    explicit MathScriptPanel(wxWindow* parent);

    /// Holds the script.
    qwx::CodeEditor* const editor;

    /// What is suggested and coloured follows the provider. It may be null, and has to be replaced before it
    /// dies.
    void setMathInfoProvider(const MathInfoProvider* provider);
    const quor::Signal<> mathInfoRefreshed;

    /// Replaces what is selected, and leaves the caret behind the text.
    void insertAtCaret(const quor::String& text);

    /// The pointer gets an explanation where it rests on the calls among these.
    void setFunctionHints(std::vector<MathTokenRecord> names);
    /// The signatures and explanations of all functions of that name; empty when there is none.
    quor::String functionHelpText(const quor::String& name) const;

  private:
    void refreshMathInfo();
    void colourUpTo(int position);

    std::string textBeforeCaret() const;
    enum class Reason { NameBegun, KeyPressed };
    void suggest(Reason reason);
    bool isSuggestedFor(const quor::String& typed, const quor::ModelIndex& index) const;
    bool endsSuggestedWord(wchar_t typed) const;
    quor::String writtenForm(const quor::String& suggestion) const;
    void acceptBefore(wchar_t typed);
    void insertSuggestion(const quor::ModelIndex& index);
    void indentLikeLineAbove();
    void updateCallTip();

    void onCharAdded(wxStyledTextEvent& event);
    void onKeyDown(wxKeyEvent& event);
    void onDwell(wxStyledTextEvent& event);
    void onPointerLeft(wxMouseEvent& event);

    const MathInfoProvider* provider = nullptr;
    quor::SignalConnection providerChanges;
    std::shared_ptr<const MathInfo> info;
    ScriptWords words;
    ScriptSuggestions suggested; // that were last shown
    quor::StandardItemModel suggestionModel;
    std::vector<MathTokenRecord> explainedNames;
    bool isHintShown = false; // below the pointer
};

} // namespace qtr
