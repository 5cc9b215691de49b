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

/// What the dialog of a task shows: its messages, coloured by their levels, above a bar of its progress, and
/// at last how it has ended. While a task runs, messages are written in batches.
class TaskProgressPage final : public qwx::Panel {
  public:
    explicit TaskProgressPage(wxWindow* parent);
    ~TaskProgressPage() override;

    /// Follows a task, in place of another one, until it has finished. Texts and counts stay.
    void attachTask(const std::shared_ptr<quor::BackgroundTask>& newTask);

    void addMessage(quor::logging::Level level, const quor::String& text);
    void appendSuccess(const quor::String& text) { add(Style::Success, text); }
    void appendError(const quor::String& text) { add(Style::Error, text); }
    void appendHeading(const quor::String& text);
    /// From 0 to 1. With a negative one the bar only moves.
    void setProgress(double fraction);
    /// Writes the outcome and the counts. After a success, the first error or warning is in sight.
    void taskFinished(quor::BackgroundTask::State state, const quor::String& title);

    /// That of the worst message so far, or else that of how the task has ended.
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
    quor::RefCountedGuardedPtr<qwx::AnimTimer> clock; // while a task is followed
    std::vector<Line> pending;
    bool isFlushPosted = false;
    int endStart = -1; // where the output began when it was last scrolled to its end
    int errorCount = 0;
    int warningCount = 0;
    bool isAborted = false;
};
