/*
 * Gives the fixed objects their first names and indexes, and stores the log buffer's extra field
 * after its base part. The names follow the order of the enum `Register`, because the position in
 * the list is also the index in `registers`.
 */
#include "ecu/model/fixed_objects.h"

#include "ecu/archive/qin_archive.h"
#include "framework/base/translate.h"

namespace quorcom {

void EcuLogBuffer::serialize(QinArchive& archive) {
    EcuObject::serialize(archive);
    archive.serialize(sizeWord);
}

FixedObjects::FixedObjects() {
    constexpr const char* names[] = {"PCTL", "PACK", "STAT1", "SCMD1", "SCMD2"};
    for (int index = 0; index < std::ssize(names); ++index) {
        registers[index].setName(names[index]);
        registers[index].setIndex(index);
    }
    for (size_t index = 0; index < security.characters.size(); ++index)
        security.characters[index].setName(quor::translate("Security%1").arg(index));
}

} // namespace quorcom
