/*
 * Passes the fields that a map adds to its array through an archive. The order of the calls is the
 * order in the file: `serialize` puts the code before the axes, the other layouts after the words.
 */
#include "ecu/model/map.h"

#include "ecu/archive/qin_archive.h"

namespace quorcom {

// The upper limit lets the code fit the single byte of `serializeAxesAndWords` as well as the
// 16-bit field.
bool Map::setMapCode(int mapCode) {
    if (mapCode < 0 || mapCode > INT8_MAX) return false;
    code = int16_t(mapCode);
    return true;
}

void Map::serialize(QinArchive& archive) {
    ComArray::serialize(archive);
    archive.serialize(code);
    axis(0).serialize(archive);
    axis(1).serialize(archive);
    for (uint32_t& word : mapWords) archive.serialize(word);
}

void Map::serializeAxesAndWords(QinArchive& archive) {
    axis(0).serializeCompact(archive, Axis::RecordWidth::Wide);
    axis(1).serializeCompact(archive, Axis::RecordWidth::Wide);
    for (uint32_t& word : mapWords) archive.serialize(word);
    archive.serializeAs<uint8_t>(code);
}

void Map::serializeOwnFields(QinArchive& archive) {
    serializeAxesAndWords(archive);
    axis(0).serializeUserScalarIndex(archive);
    axis(1).serializeUserScalarIndex(archive);
}

void Map::writeOwnFixedFields(QinArchive& archive) {
    serializeAxesAndWords(archive);
    writeUserScalarIndexes(archive);
}

} // namespace quorcom
