#pragma once

#include "sim/project/tool_output.h"
#include "widgets/dialogs/code_editor.h"

/// Shows the end of what a build prints, with errors and warnings standing out. It follows new lines while
/// the user looks at the last one.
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
