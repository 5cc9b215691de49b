/*
 * Shows the lines of a build in a read-only editor, coloured by their kind. The number of a kind
 * is also its style number, which ties `append()` to `applyStyles()`. After adding text, the view
 * drops the oldest and follows the end if the user was already there.
 */
#include "sim/project/tool_output_view.h"

#include "widgets/graphics/message_colours.h"
#include "widgets/graphics/theme.h"

ToolOutputView::ToolOutputView(wxWindow* parent) : CodeEditor(parent) {
    SetReadOnly(true);
    SetUndoCollection(false);
    SetMarginWidth(2, 0);
    SetIndentationGuides(wxSTC_IV_NONE);
    // Leaves styling to this class, so no lexer overwrites the styles set in `append()`.
    SetLexer(wxSTC_LEX_CONTAINER);
    SetScrollWidth(1);
    SetScrollWidthTracking(true);
    SetMinSize({-1, 4 * GetCharHeight()});
    applyStyles();
    qwx::systemColoursChanged().connect(this, &ToolOutputView::applyStyles);
}

void ToolOutputView::applyStyles() {
    using enum ToolOutput::Kind;
    StyleSetForeground(int(Error), qwx::errorTextColour());
    StyleSetForeground(int(Warning), qwx::warningTextColour());
    StyleSetBold(int(Error), true);
    StyleSetBold(int(Warning), true);
}

void ToolOutputView::append(const std::vector<ToolOutput::Line>& lines) {
    if (lines.empty()) return;
    // Has to be measured before the new text moves the end away.
    const bool follows = GetLength() == 0 || GetFirstVisibleLine() + LinesOnScreen() >= GetLineCount() - 1;
    std::string text, styles;
    for (const ToolOutput::Line& line : lines) {
        text += line.text;
        styles.append(line.text.size(), char(line.kind));
    }
    const int start = GetLength();
    // Scintilla refuses changes by the program too while it is read-only.
    SetReadOnly(false);
    AppendTextRaw(text.data(), int(text.size()));
    StartStyling(start);
    SetStyleBytes(int(styles.size()), styles.data());
    dropOldest();
    SetReadOnly(true);
    if (follows) ScrollToEnd();
}

void ToolOutputView::dropOldest() {
    const int surplus = GetLength() - mostPositions;
    if (surplus <= 0) return;
    const int end = PositionAfter(PositionBefore(surplus)); // doesn't cut a character
    const int firstShown = std::max(GetFirstVisibleLine() - LineFromPosition(end), 0);
    DeleteRange(0, end);
    SetFirstVisibleLine(firstShown);
}

void ToolOutputView::clear() {
    SetReadOnly(false);
    ClearAll();
    SetReadOnly(true);
    // Width tracking only widens the range, so long lines of the last run would leave it too wide.
    SetScrollWidth(1);
}
