/*
 * Shows a background task as a log of coloured lines above a progress bar. Messages are queued in
 * `pending` with a style; while a task is attached, the ticks of a clock write them out, and
 * otherwise they are written at once. When the task finishes, the page detaches itself and appends
 * the outcome with the counts of errors and warnings. Large queues are written in portions, with
 * other events handled in between.
 */
#include "widgets/dialogs/task_progress_page.h"

#include <wx/wupdlock.h>

#include <algorithm>
#include <iterator>

#include "framework/base/translate.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/message_colours.h"
#include "widgets/graphics/theme.h"
#include "widgets/inputs/progress_bar.h"
#include "widgets/inputs/rich_text_edit.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/anim_timer.h"
#include "widgets/windows/app.h"

using quor::String;
using quor::translate;

namespace {

// The bar counts in thousandths, so a fraction of 0.25 becomes 250.
constexpr int taskProgressRange = 1000;

} // namespace

TaskProgressPage::TaskProgressPage(wxWindow* parent)
    : Panel(parent),
      output(new qwx::RichTextEdit(this, {}, wxRE_MULTILINE | wxRE_READONLY | wxBORDER_NONE)),
      bar(new qwx::ProgressBar(this, taskProgressRange)) {
    // The log is read-only, so recording undo steps for each write would only cost memory.
    output->BeginSuppressUndo();
    SetSizer(qwx::SizerChain::vertical().add(output, 1, wxEXPAND).add(bar, 0, wxEXPAND).build());
}

TaskProgressPage::~TaskProgressPage() = default;

void TaskProgressPage::attachTask(const std::shared_ptr<quor::BackgroundTask>& newTask) {
    // Drops the connections to an earlier task first, so that two tasks can't write to the page at
    // once.
    detachTask();
    task = newTask;
    task->message.connect(this, &TaskProgressPage::addMessage);
    task->heading.connect(this, &TaskProgressPage::appendHeading);
    // The title is copied into a string of its own, because `taskFinished` starts by letting go of
    // the task.
    task->finished.connect(this, [this] { taskFinished(task->state(), String(task->title())); });
    bar->setState(qwx::ProgressBar::State::Normal);
    clock = qwx::AnimTimer::instance();
    clock->tick.connect(this, [this] {
        setProgress(task->progress());
        flushMessages();
    });
}

void TaskProgressPage::detachTask() {
    // `clock` is set together with `task`, so this check covers both.
    if (!task) return;
    task->message.disconnect(this);
    task->heading.disconnect(this);
    task->finished.disconnect(this);
    task = nullptr;
    clock->tick.disconnect(this);
    clock = nullptr;
}

void TaskProgressPage::addMessage(quor::logging::Level level, const String& text) {
    using quor::logging::Level;
    add(level == Level::Error ? Style::Error : level == Level::Warning ? Style::Warning : Style::Plain, text);
}

void TaskProgressPage::add(Style style, const String& text) {
    // The comparison adds 1 or 0. Headings, successes and plain lines change neither count.
    errorCount += style == Style::Error;
    warningCount += style == Style::Warning;
    // Signs help users who can't tell the colours apart.
    const wchar_t* const sign = style == Style::Error     ? L"\u2716 "
                                : style == Style::Warning ? L"\u26A0 "
                                                          : L"";
    pending.push_back({style, sign + text});
    // Without a task no tick will come to write the line.
    if (!task) flushMessages();
}

void TaskProgressPage::appendHeading(const String& text) {
    pending.push_back({Style::Heading, "\n\n" + text + "\n"});
    flushMessages();
}

void TaskProgressPage::setProgress(double fraction) {
    // A negative fraction means that the end isn't known. Values above 1 are cut, so 1.2 gives
    // 1000 and stays within the bar's range.
    if (fraction < 0)
        bar->Pulse();
    else
        bar->SetValue(int(taskProgressRange * std::min(fraction, 1.0)));
}

void TaskProgressPage::taskFinished(quor::BackgroundTask::State state, const String& title) {
    using State = quor::BackgroundTask::State;
    // Must come first: no further tick may overwrite the final progress, and with `task` null,
    // `add` writes at once.
    detachTask();
    isAborted = state == State::Aborted;
    setProgress(isAborted ? 0 : 1);
    bar->setState(state == State::Failed ? qwx::ProgressBar::State::Error : qwx::ProgressBar::State::Normal);
    if (state == State::Completed)
        appendSuccess(translate("%0 completed successfully").arg(title));
    else if (isAborted)
        add(Style::Plain, translate("%0 aborted").arg(title));
    else if (errorCount == 0)
        appendError(translate("%0 failed").arg(title));
    else // the reason has been shown and counted as an error already
        pending.push_back({Style::Error, translate("%0 failed").arg(title)});

    // An empty line sets the totals apart from the outcome.
    pending.push_back({Style::Plain, {}});
    if (errorCount > 0) pending.push_back({Style::Error, translate("Errors: %0\n").arg(errorCount)});
    if (warningCount > 0) pending.push_back({Style::Warning, translate("Warnings: %0\n").arg(warningCount)});
    flushMessages();
}

qwx::Icon TaskProgressPage::summaryIcon() const {
    // Errors outrank warnings, and both outrank an abort: an aborted task with one warning gets
    // the warning icon.
    if (errorCount > 0) return FindThemedPng("error");
    if (warningCount > 0) return FindThemedPng("warning");
    return FindThemedPng(isAborted ? "cross" : "success");
}

wxRichTextAttr TaskProgressPage::attributesOf(Style style) const {
    wxRichTextAttr attributes;
    switch (style) {
        case Style::Plain:
            break;
        case Style::Success:
            attributes.SetTextColour(qwx::successTextColour());
            break;
        case Style::Error:
            attributes.SetTextColour(qwx::errorTextColour());
            break;
        case Style::Warning:
            attributes.SetTextColour(qwx::warningTextColour());
            break;
        case Style::Heading:
            attributes.SetTextColour(qwx::isDarkTheme() ? wxColour(85, 153, 255) : wxColour(0, 68, 170));
            attributes.SetFontWeight(wxFONTWEIGHT_BOLD);
            // A quarter larger than the normal text, in whole points: 10 * 5 / 4 gives 12.
            attributes.SetFontPointSize(output->GetFont().GetPointSize() * 5 / 4);
            break;
    }
    return attributes;
}

/// True if the output was scrolled to its end, even if a new scroll bar has moved the end out of view.
bool TaskProgressPage::isAtEnd() const {
    // `endStart` is the scroll position after the last jump to the end. If the view is still
    // there, the user hasn't scrolled away.
    return output->isEndVisible() || output->GetViewStart().y == endStart;
}

void TaskProgressPage::flushMessages() {
    // A posted call will write whatever is queued by then, so a second one isn't needed.
    if (pending.empty() || isFlushPosted) return;
    // Has to be asked before writing, as new lines move the end out of view.
    const bool followsEnd = isAtEnd();
    writeSome();
    if (followsEnd) {
        output->scrollToEnd();
        endStart = output->GetViewStart().y;
        output->Refresh();
    }
    // With 250 lines queued, this call writes 100 and two posted calls write 100 and 50.
    if (!pending.empty()) {
        isFlushPosted = true;
        qwx::App::postToMainThread(this, [this] {
            // Cleared before the call, which would otherwise return at once and leave the rest
            // unwritten.
            isFlushPosted = false;
            flushMessages();
        });
    }
}

/// Writes a limited number of lines. A thousand at once would block the window.
void TaskProgressPage::writeSome() {
    constexpr ptrdiff_t mostAtOnce = 100;
    const wxWindowUpdateLocker frozen(output);
    const auto end = pending.begin() + std::min(std::ssize(pending), mostAtOnce);
    // Writes successive lines of the same style at once, as each call lays out the text again.
    for (auto line = pending.begin(); line != end;) {
        const Style style = line->style;
        String text;
        // Two plain lines followed by an error take two writes, not three.
        for (; line != end && line->style == style; ++line) text += line->text + "\n";
        // The user may have moved the insertion point by clicking into the text.
        output->SetInsertionPointEnd();
        output->SetDefaultStyle(attributesOf(style));
        output->WriteText(text);
    }
    pending.erase(pending.begin(), end);
}
