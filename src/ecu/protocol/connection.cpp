#include "ecu/protocol/connection.h"

#include "ecu/archive/qin_archive.h"
#include "framework/base/numbers.h"

namespace quorcom {

void Connection::serialize(QinArchive& archive) {
    if (archive.isFrom(QinVersion::V3_24)) {
        archive.serialize(name, number, items);
        return protocol.serialize(archive);
    }
    quor::StringList texts{name, quor::toString(number)};
    texts.insert(texts.end(), items.begin(), items.end());
    archive.serialize(texts);
    if (archive.isLoading()) {
        if (texts.size() < 2) texts.resize(2);
        *this = {texts[0], quor::stringToInt(texts[1]).value_or(0), {texts.begin() + 2, texts.end()}};
    } else if (protocol.type != ProtocolType::Invalid) {
        archive.warn("Connection protocols cannot be stored in qin files before version 3.24");
    }
}

} // namespace quorcom
