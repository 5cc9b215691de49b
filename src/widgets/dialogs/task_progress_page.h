#pragma once

#include <memory>
#include <vector>

#include "framework/services/background_task.h"
#include "widgets/graphics/icon.h"
#include "widgets/windows/panel.h"

class wxRichTextAttr;

namespace qwx {
class AnimTimer;
class ProgressBar;
class RichTextEdit;
} // namespace qwx

/// Shows the messages and the result of a task above a progress bar.
class TaskProgressPage final : public qwx::Panel {
  public:
    explicit TaskProgressPage(wxWindow* parent);
    ~TaskProgressPage() override;

    /// Shows a task until it has finished. The texts and counts of the last task are kept.
    void attachTask(const std::shared_ptr<quor::BackgroundTask>& newTask);

    void addMessage(quor::logging::Level level, const quor::String& text);
    void appendSuccess(const quor::String& text) { add(Style::Success, text); }
    void appendError(const quor::String& text) { add(Style::Error, text); }
    void appendHeading(const quor::String& text);
    /// Sets the progress from 0 to 1. Pass a negative number if the end isn't known.
    void setProgress(double fraction);
    /// Writes the result, and the numbers of errors and warnings.
    void taskFinished(quor::BackgroundTask::State state, const quor::String& title);

    /// Returns the icon of the worst message so far. Without errors and warnings, it shows how the task has
    /// ended.
    qwx::Icon summaryIcon() const;

    qwx::RichTextEdit* const output;
    qwx::ProgressBar* const bar;

  private:
    enum class Style { Plain, Success, Error, Warning, Heading };
    struct Line {
        Style style;
        quor::String text;
    };

    void add(Style style, const quor::String& text);
    void flushMessages();
    void writeSome();
    bool isAtEnd() const;
    wxRichTextAttr attributesOf(Style style) const;
    void detachTask();

    std::shared_ptr<quor::BackgroundTask> task;
    quor::RefCountedGuardedPtr<qwx::AnimTimer> clock; // set while a task is shown
    std::vector<Line> pending;
    bool isFlushPosted = false;
    int endStart = -1; // the scroll position after the output was last scrolled to its end
    int errorCount = 0;
    int warningCount = 0;
    bool isAborted = false;
};
