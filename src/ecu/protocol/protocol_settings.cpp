/*
 * Turns a protocol number into default settings, rejecting unknown numbers, and passes the
 * settings through an archive.
 */
#include "ecu/protocol/protocol_settings.h"

#include "ecu/archive/qin_archive.h"
#include "ecu/protocol/protocol.h"
#include "framework/base/translate.h"

namespace quorcom {

InvalidProtocolException::InvalidProtocolException()
    : Exception(quor::translate("Invalid QuorComms Protocol")) {}

ProtocolSettings ProtocolSettings::of(ProtocolType type) {
    if (type < ProtocolType::Invalid || type > ProtocolType::Xcp) throw InvalidProtocolException();
    return type == ProtocolType::Invalid ? ProtocolSettings{type, 0, 0} : ProtocolSettings{type, 2, 1};
}

const IProtocol& ProtocolSettings::protocol() const {
    return IProtocol::of(type);
}

void ProtocolSettings::serialize(QinArchive& archive) {
    // Setting the type replaces every setting with that protocol's default, so the sizes have to
    // follow it or they would be lost.
    archive.serializeThrough(type, [this](ProtocolType read) { *this = of(read); });
    archive.serialize(maxReadSize, maxWriteSize);
}

} // namespace quorcom
