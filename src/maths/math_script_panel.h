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

/// An editor for a maths script. It colours the script, suggests names and units, and explains functions. The
/// page around it has to check whether the script is valid.
class MathScriptPanel final : public qwx::Panel {
  public:
    explicit MathScriptPanel(wxWindow* parent);

    /// Contains the script.
    qwx::CodeEditor* const editor;

    /// Sets the provider of the names that are suggested and coloured. It may be null. Replace the provider
    /// before it is destroyed.
    void setMathInfoProvider(const MathInfoProvider* provider);
    const quor::Signal<> mathInfoRefreshed;

    /// Replaces the selection, and puts the caret after the text.
    void insertAtCaret(const quor::String& text);

    /// Tells where the script has names. If the pointer rests on a function's name, an explanation is shown.
    void setFunctionHints(std::vector<MathTokenRecord> names);
    /// Returns the signatures and explanations of all functions with this name. Empty if there are none.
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
    ScriptSuggestions suggested; // the last ones that were shown
    quor::StandardItemModel suggestionModel;
    std::vector<MathTokenRecord> explainedNames;
    bool isHintShown = false; // whether an explanation is shown below the pointer
};

} // namespace qtr
