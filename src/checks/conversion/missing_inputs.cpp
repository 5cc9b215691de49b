/*
 * Finds readers of channels that the source has and the target lacks, and reports them together in
 * one message. The event manager is checked in the source, against the usual setup, while all
 * other readers are found by walking the target for references that lead nowhere. Both passes add
 * to the same list, which holds each pair of reader and channel once.
 */
#include "checks/conversion/missing_inputs.h"

#include <algorithm>
#include <set>
#include <string>

#include "checks/conversion/conversion_context.h"
#include "features/panels/event_manager_item.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_limits.h"
#include "setup/store/ids.h"
#include "setup/store/store_tree_cursor.h"

using quor::String;
using Item = SetupItemAdaptor;

namespace {

// With channels A and B in the source and B in the target, only A remains. The target's names must
// be erased after the source's are inserted.
std::set<std::string> namesOfMissing(const ConversionContext& context) {
    std::set<std::string> names;
    for (const Item channel : context.source.childRange(TID_OUTPUT))
        names.insert(channel.getUtf8String(VID_NAME));
    for (const Item channel : context.target.childRange(TID_OUTPUT))
        names.erase(channel.getUtf8String(VID_NAME));
    return names;
}

/// Neither a link among channels nor the display's list of those that it computes.
bool isOfUser(const Item& reader) {
    return reader.getTid() != TID_XREF && reader.getValueOr<uint16_t>(VID_GAUGE, 0) != GAUGE_HIDDEN;
}

/// What the user knows it by. Channels that the program has put between an input and its reader have no
/// name of their own.
String nameOfReader(Item item) {
    // The limit ends the search if such channels refer to each other in a circle.
    constexpr int longestChain = 16;
    for (int length = 0; length < longestChain && item.getBool(VID_AUTO, false); ++length) {
        const std::vector<Item> users = findUsersInStore(item);
        const auto user = std::ranges::find_if(users, isOfUser);
        // Without a reader of the user there is nothing to name, and the caller drops an empty
        // name.
        if (user == users.end()) return {};
        item = *user;
    }
    while (item && item.getString(VID_NAME).empty()) item = item.getParent();
    // An item without a name goes by its nearest parent that has one, for example a gauge by its
    // page.
    return item.getString(VID_NAME);
}

} // namespace

String nameOfInput(const Item& reader, uint16_t number) {
    // If no channel is found, the reference itself still holds the name of the one it wants.
    const Item channel = ChannelLimits{reader, number, {}}.channel();
    return (channel ? channel : reader.findReferenceItem(number)).getString(VID_NAME);
}

void reportMissingInputs(const ConversionContext& context) {
    const std::set<std::string> missing = namesOfMissing(context);
    quor::StringList readers;
    const auto add = [&](const String& reader, const String& channel) {
        const String text = reader + " (" + channel + ")";
        if (!reader.empty() && std::ranges::count(readers, text) == 0) readers.push_back(text);
    };

    const Item manager = context.source.findChild(TID_OUTPUT, "EVENT MGR");
    const Item usual = context.usual.findChild(TID_OUTPUT, "EVENT MGR");
    // An input that has the same channel in the usual setup wasn't chosen by the user, so its loss
    // isn't told.
    for (const Item input : manager.childRange(TID_REFERENCE)) {
        const auto number = input.getValueOr<uint16_t>(VID_RID, 0);
        const String name = nameOfInput(manager, number);
        if (missing.contains(name.toUtf8()) && usual.findReferenceItem(number).getString(VID_NAME) != name)
            add(EventManagerItem::inputName(context.sourceType, number), name);
    }
    for (Velmora5::StoreTreeCursor cursor(context.target.storeItem()); cursor.item(); cursor.next()) {
        // A reference keeps its channel's name even if the target has no such channel. That is why
        // the name is compared first, and the reader is then asked whether the reference still
        // finds something.
        const Item reference = cursor.item(), reader = reference.getParent();
        if (reference.getTid() == TID_REFERENCE && isOfUser(reader) &&
            missing.contains(reference.getUtf8String(VID_NAME)) &&
            !reader.getReference(reference.getValueOr<uint16_t>(VID_RID, 0)))
            add(nameOfReader(reader), reference.getString(VID_NAME));
    }
    if (!readers.empty())
        context.reportLostWork(quor::translate("Channels that the display doesn't have are missing in: %0")
                                   .arg(listOfNames(readers)));
}
