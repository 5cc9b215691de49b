#pragma once

#include "features/events/event_effects.h"
#include "framework/base/guarded_object.h"

class Channel;
class TriggerSelectorDialog;
class wxSizer;
class wxWindow;

namespace qwx {
class Button;
class Hyperlink;
class Label;
} // namespace qwx

/// A row that shows the triggers of one effect on a channel, such as the start of a timer. Its link opens the
/// dialog in which triggers are chosen. Its button removes the `clearableTriggers`.
///
/// The window that contains the row calls `setTarget` after each change of the setup.
class TriggerSelectorUI final : public quor::GuardedObject {
  public:
    TriggerSelectorUI() = default;
    TriggerSelectorUI(const TriggerSelectorUI&) = delete;
    TriggerSelectorUI& operator=(const TriggerSelectorUI&) = delete;
    ~TriggerSelectorUI() override { closeDialog(); }

    /// Makes the row. `caption` is the caller's label before the row. Without a caption, the dialog's title
    /// contains `name`.
    wxSizer* create(wxWindow* parent, EventEffectCode effect, qwx::Label* caption,
                    const quor::String& name = {});
    EventEffectCode effect() const { return effectCode; }

    /// Sets the only screen on which the effect can be seen, such as the screen of a menu.
    void setPage(const quor::RCPtr<SetupItem>& page) { ownPage = page; }

    /// Shows the present triggers of a channel; null for none. Hides a row that has to stay empty, until
    /// `setRowShown` is called.
    void setTarget(Channel* channel);
    /// True if there are no triggers that the user could remove.
    bool isUnconfigured() const { return state != State::Configured; }

    /// Shows or hides the row. Hiding also closes the dialog.
    void setRowShown(bool shows);
    bool isRowShown() const { return isShown; }

    /// The open dialog, or null.
    TriggerSelectorDialog* dialog() const;
    /// Closes the dialog, and discards the changes in it.
    void closeDialog();

    // Only valid after `create`.
    qwx::Hyperlink& link() const { return *configureLink; }
    qwx::Button& clearButton() const { return *clear; }
    qwx::Label& summaryLabel() const { return *fixedSummary; }

  private:
    enum class State { Unconfigured, Configured, ReadOnly };

    std::optional<uint16_t> ownScreen() const;
    void takeColours();
    void show(State newState, const quor::String& summary, const quor::String& details);
    /// Shows the controls for the present state. Returns true if one was shown or hidden.
    bool showWindows();
    void onConfigureLink();
    void onClear();

    EventEffectCode effectCode = EventEffectCode::None;
    quor::RCPtr<SetupItem> ownPage; // an item, as the page's number may change
    quor::String name;
    quor::GuardedPtr<Channel> target;
    quor::GuardedPtr<TriggerSelectorDialog> openDialog;
    State state = State::Unconfigured;
    bool isShown = true;

    qwx::Label* caption = nullptr;
    qwx::Button* clear = nullptr;
    qwx::Hyperlink* configureLink = nullptr;
    qwx::Label* fixedSummary = nullptr;
};
