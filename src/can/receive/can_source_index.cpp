/*
 * Keeps two maps in step: one gives a source's key and rank, the other the sources of a key,
 * sorted by rank. The constructor passes the port's sources to update in order, so that find
 * returns them in that order without a search of the port.
 */
#include "can/receive/can_source_index.h"

#include "setup/model/can_port_items.h"
#include "setup/store/can_identifiers.h"

CanSourceIndex::CanSourceIndex(Setup& setup, uint32_t port) : setup(setup), portNumber(port) {
    const quor::RCPtr<SetupItem> equipment = getCanPortItem(setup, port);
    for (uint32_t index = 0; equipment && index < equipment->itemCount(TID_SOURCE); ++index)
        update(equipment->itemAt(TID_SOURCE, index));
}

uint32_t CanSourceIndex::messageKey(const SetupItem& source) {
    if (const auto id = readCanId(source, canOutputId)) return messageKey(*id, false);
    const auto secret = readCanId(source, protectedCanId);
    return secret ? messageKey(*secret, true) : 0;
}

uint32_t CanSourceIndex::messageKey(quor::CanId id, bool isSecret) {
    constexpr uint32_t secretMark = quor::CanId::errorFlag; // a flag that no source has
    return id.bits() | (isSecret ? secretMark : 0);
}

CanSourceIndex::Sources CanSourceIndex::find(uint32_t key) const {
    Sources found;
    const auto message = messages.find(key);
    if (message == messages.end()) return found;
    for (const auto& [rank, source] : message->second)
        if (source->isValid()) found.push_back(source);
    return found;
}

void CanSourceIndex::update(const quor::RCPtr<SetupItem>& source) {
    const uint32_t key = messageKey(*source);
    // Nothing leaves this map, so its size is a fresh rank for a new source. A known source keeps
    // its rank when its key changes.
    const auto [entry, isNew] = places.try_emplace(source, Place{key, places.size()});
    Place& place = entry->second;
    // Without this, a source with a new identifier would still be found under its old key as well.
    if (!isNew) messages[place.key].erase(place.rank);
    place.key = key;
    messages[key][place.rank] = source;
}
