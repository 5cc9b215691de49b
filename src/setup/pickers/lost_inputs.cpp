/*
 * Removes channels and warns the user if other items have thereby lost their input. The names and
 * readers of the channels are recorded before the removal and checked against what is still valid
 * after it. The names of the lost channels go to a single shared notice, which watches the setup
 * and also closes when the current setup changes.
 */
#include "setup/pickers/lost_inputs.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "framework/base/name_list.h"
#include "framework/base/translate.h"
#include "framework/serial/xml/xml_codec.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_flags.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_names.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/panels/current_setup.h"
#include "setup/panels/setup_watcher.h"
#include "setup/store/ids.h"
#include "widgets/dialogs/notification.h"

namespace {

using Item = quor::RCPtr<SetupItem>;

/// Gone as soon as undo, or the user, brings one of the channels back: who has read it finds it by its name.
class LostInputsNotice final : public quor::GuardedObject {
  public:
    static LostInputsNotice& instance() {
        static auto& notice = *new LostInputsNotice; // what it shows must not outlive the toolkit
        return notice;
    }

    void show(Setup& setup, quor::StringList lost) {
        constexpr int shownTime = 15'000; // milliseconds
        // Clears the names and the watcher of an earlier notice, so that only the latest loss is
        // shown and watched.
        close();
        const quor::String text = quor::translate("Gauges, channels or others have lost their input: %0")
                                      .arg(quor::listOfNames(lost));
        // Channel names may contain characters such as & or <, which would otherwise be taken for
        // markup.
        const auto posted = qwx::NotificationController::showWarning(quor::XmlCodec::escaped(text));
        posted->key = "LostInputs";
        posted->setAutoHide(shownTime);
        notice = posted;
        names = std::move(lost);
        root = setup.getRoot();
        // Watching starts last, because the handler needs the names and the root.
        watcher.watch(&setup);
    }

  private:
    LostInputsNotice() {
        CurrentSetup::instance().changed.connect(this, [this] { close(); });
        watcher.changed.connect(this, [this] {
            if (!root) return;
            const auto isBack = [this](const quor::String& name) {
                return root->getSetup().findChannelItem(name) != nullptr;
            };
            // The root's validity is tested first, so that no name is looked up in a setup that
            // has gone.
            if (!root->isValid() || std::ranges::any_of(names, isBack)) close();
        });
    }

    void close() {
        watcher.watch(nullptr);
        names.clear();
        root = nullptr;
        qwx::closeNotification(std::exchange(notice, {}));
    }

    // Weak, because the notification can end without this class, for instance when its 15 seconds
    // are over.
    std::weak_ptr<qwx::Notification> notice;
    quor::StringList names;
    Item root;
    SetupWatcher watcher;
};

} // namespace

static std::vector<Item> otherReadersOf(const Item& channel) {
    // The search starts at the owner, so a companion gives the same readers as its channel.
    std::vector<Item> members{ownerOfCompanion(channel)}, readers;
    for (const uint16_t number : {RID_UNITS_COMPANION, RID_RAW_COMPANION, RID_REVERT_COMPANION})
        if (const Item companion = getXref(*members.front(), number)) members.push_back(companion);
    // A reference is an item inside its reader, so the reader is its parent. Members that refer to
    // each other don't count. A reader with two references is listed twice, which doesn't matter,
    // as the callers only ask whether there is one or whether one is still valid.
    for (const Item& member : members)
        for (const Item& reference : member->getReferrers())
            if (const Item reader = reference->getParent();
                reader->getTid() != TID_XREF && !std::ranges::count(members, reader))
                readers.push_back(reader);
    return readers;
}

bool isReadByOthers(const Item& channel) {
    return !otherReadersOf(channel).empty();
}

bool removeAndTellReaders(const std::vector<Item>& channels, const std::function<bool()>& remove) {
    // Without channels there is nobody to tell, and front() below needs an element.
    if (channels.empty()) return remove();
    Setup& setup = channels.front()->getSetup();
    struct Read {
        Item channel;
        quor::String name;
        std::vector<Item> readers;
    };
    std::vector<Read> read;
    for (const Item& channel : channels) {
        // This must happen before remove(), while the names and references can still be read.
        read.push_back({channel, channelBaseName(*channel), otherReadersOf(channel)});
    }
    if (!remove()) return false;
    quor::StringList lost;
    // A channel is reported only if it has gone and a reader remains. If a channel and its only
    // reader are removed together, nothing is said.
    for (const auto& [channel, name, readers] : read) // the display's own channels stay
        if (!channel->isValid() && std::ranges::any_of(readers, &SetupItem::isValid)) lost.push_back(name);
    if (!lost.empty()) LostInputsNotice::instance().show(setup, std::move(lost));
    return true;
}
