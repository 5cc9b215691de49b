#include "framework/base/message_delegate_server.h"

#include <wx/app.h>
#include <wx/module.h>

namespace quor {

MessageDelegateServer& MessageDelegateServer::instance() {
    // Never destroyed: threads may still post while the process ends.
    static auto& server = *new MessageDelegateServer;
    return server;
}

MessageDelegateServer::Ticket MessageDelegateServer::add(std::unique_ptr<MessageDelegate> delegate) {
    const std::lock_guard guard(lock);
    const Ticket ticket = ++lastTicket;
    pending.emplace(ticket, std::move(delegate));
    if (isStarted) schedule(ticket);
    return ticket;
}

void MessageDelegateServer::schedule(Ticket ticket) {
    auto* application = wxAppConsole::GetInstance();
    if (!application) return;
    application->CallAfter([this, ticket] {
        if (const auto delegate = take(ticket)) delegate->run();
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
    // What the work holds may post as it goes, so it goes without the lock.
    std::map<Ticket, std::unique_ptr<MessageDelegate>> dropped;
    const std::lock_guard guard(lock);
    isStarted = false;
    dropped.swap(pending);
}

namespace {

/// Ties the server to the life of the toolkit.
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
