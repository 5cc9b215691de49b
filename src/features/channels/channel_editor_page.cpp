/*
 * Keeps an editor page in step with the one channel it shows, and runs its edits as undo steps.
 * Node events from the channel's item and its sensor only set isPending; the page is read again
 * when the watcher reports a setup change or refreshIfPending is called. While refresh or
 * followSetup fills the controls, updating is true, so a write that a control sets off meanwhile
 * stops at mayWrite.
 */
#include "features/channels/channel_editor_page.h"

#include "framework/base/translate.h"
#include "framework/base/value_scope.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/run_guarded.h"
#include "widgets/windows/window_nesting.h"

ChannelEditorPage::ChannelEditorPage(wxWindow* parent) : Panel(parent) {
    watcher.changed.connect(this, &ChannelEditorPage::onSetupChanged);
}

ChannelEditorPage::~ChannelEditorPage() {
    if (shown) shown->removed.disconnect(this);
    follow(followedItem, nullptr);
    follow(followedSensor, nullptr);
}

void ChannelEditorPage::setChannel(Channel* newChannel) {
    if (shown != newChannel) {
        // Text that is still being typed was meant for the former channel.
        auto* const typedIn = dynamic_cast<qwx::TextEdit*>(FindFocus());
        if (qwx::isInside(typedIn, this)) typedIn->revert();
        if (shown) shown->removed.disconnect(this);
        shown = newChannel;
        if (shown) shown->removed.connect(this, [this](Channel&) { setChannel(nullptr); });
        isPending = true;
    }
    watcher.watch(channelItem() ? &shown->getSetup() : nullptr);
    refreshIfPending();
}

// Moves the listener from one item to the next; a null current just stops listening. Another item
// means other contents, so the page becomes pending.
void ChannelEditorPage::follow(quor::RCPtr<SetupItem>& followed, quor::RCPtr<SetupItem> current) {
    if (followed == current) return;
    if (followed) followed->removeListener(this);
    followed = std::move(current);
    if (followed) followed->addListener(this);
    isPending = true;
}

void ChannelEditorPage::refreshIfPending() {
    follow(followedItem, channelItem());
    follow(followedSensor, sensorItem());
    if (isPending && !updating) reload();
}

void ChannelEditorPage::reload() {
    const quor::ValueScope filling(updating, true);
    // Cleared before refresh, so that an event that arrives during it marks the page again.
    isPending = false;
    refresh();
}

void ChannelEditorPage::onSetupChanged() {
    // A sensor swapped for another one needs a full refresh, even if neither followed item has
    // sent an event.
    if (isPending || followedSensor != sensorItem()) return refreshIfPending();
    const quor::ValueScope filling(updating, true);
    followSetup();
}

bool ChannelEditorPage::mayWrite() const {
    if (updating || !channelItem()) return false;
    const Setup& setup = shown->getSetup();
    return setup.allowsSteps() && setup.getSetupKind() != Setup::Kind::Locked;
}

void ChannelEditorPage::write(const char* stepName, const std::function<void()>& change) {
    if (!mayWrite()) return;
    quor::String name = quor::translate(stepName);
    if (name.Contains(L"%0")) name = name.arg(channelName());
    const quor::Guard self(this);
    const bool hasFailed = runGuarded(this, [&] { runAsStep(shown->getSetup(), name, change); });
    // The controls still show the refused input, so they are filled again, unless the page was
    // destroyed meanwhile.
    if (hasFailed && self.isAlive()) reload();
}

quor::String ChannelEditorPage::channelName() const {
    return shown ? shown->name() : quor::String();
}

quor::String ChannelEditorPage::inputName() const {
    return channelItem() ? shown->sourceDisplayName() : quor::String();
}

quor::RCPtr<SetupItem> ChannelEditorPage::channelItem() const {
    return shown && shown->item()->isValid() ? shown->item() : nullptr;
}

quor::RCPtr<SetupItem> ChannelEditorPage::sensorItem() const {
    return channelItem() ? shown->sensorItem() : nullptr;
}

SetupChannel* ChannelEditorPage::sourceChannel() const {
    return channelItem() ? shown->source() : nullptr;
}
