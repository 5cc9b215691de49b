#include "framework/base/message_delegate_server.h"

#include <typeinfo>

#include <wx/app.h>
#include <wx/module.h>

#include "framework/base/value_scope.h"
#include "platform/loop_watch.h"

namespace quor {

namespace {

thread_local const MessageDelegate* runningDelegate = nullptr;

bool isPostedByItself(const MessageDelegate& delegate) {
    return runningDelegate && typeid(*runningDelegate) == typeid(delegate);
}

} // namespace

MessageDelegateServer& MessageDelegateServer::instance() {
    // The server is never destroyed: threads may still post while the process ends.
    static auto& server = *new MessageDelegateServer;
    return server;
}

MessageDelegateServer::Ticket MessageDelegateServer::add(std::unique_ptr<MessageDelegate> delegate) {
    const std::lock_guard guard(lock);
    const Ticket ticket = ++lastTicket;
    if (isStarted && !firstOfNextTurn && isPostedByItself(*delegate)) waitForTurn(ticket);
    pending.emplace(ticket, std::move(delegate));
    if (isStarted && !firstOfNextTurn) schedule(ticket);
    return ticket;
}

/// Delays the work until the event loop is idle. The toolkit does nothing else while posted work is left, so
/// work that posts itself again would block it.
void MessageDelegateServer::waitForTurn(Ticket ticket) {
    firstOfNextTurn = ticket;
    wxAppConsole::GetInstance()->Bind(wxEVT_IDLE, &MessageDelegateServer::onIdle, this);
    wxWakeUpIdle();
}

void MessageDelegateServer::onIdle(wxIdleEvent& event) {
    event.Skip();
    wxAppConsole::GetInstance()->Unbind(wxEVT_IDLE, &MessageDelegateServer::onIdle, this);
    const std::lock_guard guard(lock);
    for (auto next = pending.lower_bound(std::exchange(firstOfNextTurn, 0)); next != pending.end(); ++next)
        schedule(next->first);
}

void MessageDelegateServer::schedule(Ticket ticket) {
    auto* application = wxAppConsole::GetInstance();
    if (!application) return;
    application->CallAfter([this, ticket] {
        const auto delegate = take(ticket);
        const ValueScope<const MessageDelegate*> running(runningDelegate, delegate.get());
        if (!delegate) return;
        MessageDelegate& work = *delegate;
        platform::noteLoopWork(typeid(work));
        work.run();
    });
}

std::unique_ptr<MessageDelegate> MessageDelegateServer::take(Ticket ticket) {
    const std::lock_guard guard(lock);
    const auto found = pending.find(ticket);
    if (found == pending.end()) return nullptr;
    auto delegate = std::move(found->second);
    pending.erase(found);
    return delegate;
}

bool MessageDelegateServer::withdraw(Ticket ticket) {
    return take(ticket) != nullptr;
}

void MessageDelegateServer::start() {
    const std::lock_guard guard(lock);
    isStarted = true;
    for (const auto& [ticket, delegate] : pending) schedule(ticket);
}

void MessageDelegateServer::stop() {
    // The work must be destroyed after unlocking, since its destructor may post more.
    std::map<Ticket, std::unique_ptr<MessageDelegate>> dropped;
    const std::lock_guard guard(lock);
    isStarted = false;
    firstOfNextTurn = 0;
    dropped.swap(pending);
}

namespace {

/// Starts and stops the server with the toolkit.
class MessageDelegateModule : public wxModule {
    wxDECLARE_DYNAMIC_CLASS(MessageDelegateModule);

  public:
    bool OnInit() override {
        MessageDelegateServer::instance().start();
        return true;
    }
    void OnExit() override { MessageDelegateServer::instance().stop(); }
};

wxIMPLEMENT_DYNAMIC_CLASS(MessageDelegateModule, wxModule);

} // namespace

} // namespace quor
