/*
 * Shows a file as read-only text with coloured syntax, line numbers and folding. open() looks for
 * a live dialog with the same path among the toolkit's windows and creates one if there is none,
 * so no list of its own is needed. Callers then move the caret by goToLine() and goToColumn(), in
 * that order.
 */
#include "widgets/dialogs/parser_script_dialog.h"

#include <algorithm>

#include <wx/app.h>
#include <wx/log.h>

#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/dialogs/code_editor.h"
#include "widgets/layout/sizer_chain.h"

namespace qwx {

namespace {

constexpr struct {
    int style;
    const wchar_t* colour;
} styles[] = {
    {wxSTC_STYLE_LINENUMBER, L"DARK GREY"},
    {wxSTC_STYLE_DEFAULT, L"DARK GREY"},
    {wxSTC_STYLE_INDENTGUIDE, L"DARK GREY"},
    {wxSTC_C_COMMENT, L"RED"},
    {wxSTC_C_COMMENTLINE, L"RED"},
    {wxSTC_C_COMMENTDOC, L"RED"},
    {wxSTC_C_COMMENTLINEDOC, L"RED"},
    {wxSTC_C_PREPROCESSOR, L"GREY"},
    {wxSTC_C_STRING, L"FOREST GREEN"},
    {wxSTC_C_STRINGEOL, L"FOREST GREEN"},
    {wxSTC_C_NUMBER, L"PURPLE"},
    {wxSTC_C_WORD, L"BLUE"},
    {wxSTC_C_OPERATOR, L"GREY"},
};

void setUpStyles(wxStyledTextCtrl& text) {
    text.StyleSetFont(wxSTC_STYLE_DEFAULT, wxFontInfo(10).Family(wxFONTFAMILY_MODERN));
    // Has to follow the font and precede the colours, which it would reset.
    text.StyleClearAll(); // gives all styles the settings of the default one
    text.SetLexer(wxSTC_LEX_CPP);
    text.SetKeyWords(0, L"begin include end"); // without the slash, which the lexer takes for an operator
    for (const auto& [style, colour] : styles) text.StyleSetForeground(style, wxColour(colour));
    text.StyleSetBackground(wxSTC_STYLE_LINENUMBER, *wxWHITE);
    for (const wchar_t* const option : {L"fold", L"fold.compact", L"fold.preprocessor"})
        text.SetProperty(option, L"1");
    setUpFolding(text);
    text.SetMarginType(0, wxSTC_MARGIN_NUMBER);
    // Leaves room for line numbers of five digits and a space.
    text.SetMarginWidth(0, text.TextWidth(wxSTC_STYLE_LINENUMBER, L"99999 "));
    text.SetMarginWidth(1, 0);
}

} // namespace

ParserScriptDialog::ParserScriptDialog(const quor::String& path)
    : Dialog(wxTheApp->GetTopWindow(), quor::fileName(path), wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER),
      path(path),
      text(new wxStyledTextCtrl(this, wxID_ANY)) {
    // open() creates the dialog with new and keeps no pointer, so it must destroy itself.
    setDestroyWhenEnded(true);
    gtk::ignoreModalDialogs(*this); // it may be opened from a modal dialog
    {
        // Keeps the toolkit from reporting a file that can't be read; the dialog is empty then.
        const wxLogNull silence;
        if (quor::isRegularFile(path)) text->LoadFile(path);
    }
    // Comes after loading, as a read-only control accepts no text.
    text->SetReadOnly(true);
    setUpStyles(*text);

    setContent(SizerChain::vertical().add(text, 1, wxEXPAND), {600, 800}, "ParserScriptDialog/geometry");
}

ParserScriptDialog* ParserScriptDialog::find(const quor::String& path) {
    for (auto* const window : wxTopLevelWindows) {
        auto* const dialog = dynamic_cast<ParserScriptDialog*>(window);
        // A dialog that has ended may still be in the list until it is destroyed, and must not be
        // used again. Paths are compared as they are, so two spellings of one file give two
        // dialogs.
        if (dialog && !dialog->hasEnded() && dialog->path == path) return dialog;
    }
    return nullptr;
}

ParserScriptDialog& ParserScriptDialog::open(const quor::String& path) {
    auto* dialog = find(path);
    if (!dialog) dialog = new ParserScriptDialog(path);
    dialog->Show();
    dialog->Raise();
    return *dialog;
}

void ParserScriptDialog::goToLine(int line) {
    if (line >= 0) text->GotoLine(line);
}

void ParserScriptDialog::goToColumn(int column) {
    const int line = text->GetCurrentLine();
    // Stops at the end of the line, so a column that is too large doesn't lead into the next one.
    // In a line from position 200 to 230, column 5 gives 205 and column 50 gives 230.
    if (column >= 0)
        text->GotoPos(std::min(text->PositionFromLine(line) + column, text->GetLineEndPosition(line)));
}

} // namespace qwx
