#pragma once

#include "sim/project/tool_output.h"
#include "widgets/dialogs/code_editor.h"

/// Shows the last part of a build's output, and highlights errors and warnings. It scrolls to new lines as
/// long as the last line is visible.
class ToolOutputView final : public qwx::CodeEditor {
  public:
    static constexpr int mostPositions = 1 << 20;

    explicit ToolOutputView(wxWindow* parent);

    void append(const std::vector<ToolOutput::Line>& lines);
    void clear();

  private:
    void applyStyles();
    void dropOldest();
};
