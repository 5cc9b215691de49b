/*
 * Loads and saves definitions through a QinArchive. Loading goes from the header to the name and
 * version, and from there either to a quick search for the identity or to all items, which are
 * then checked and completed. Saving shares the code for the name, the version and the sections
 * with loading, as the mode of the archive decides whether a serialize call reads or writes.
 */
#include "ecu/qin/qin_file.h"

#include <algorithm>

#include "ecu/archive/qin_archive.h"
#include "ecu/archive/qin_archive_errors.h"
#include "ecu/model/qin.h"
#include "ecu/qin/old_qin_records.h"
#include "ecu/qin/qin_completion.h"
#include "ecu/qin/qin_sections.h"
#include "ecu/qin/size_limits.h"
#include "framework/base/characters.h"
#include "framework/base/text_encoding.h"
#include "framework/base/text_range.h"

namespace quorcom {

namespace {

// Drops the last character and replaces unprintable ones with spaces, so that an error message can
// show a header of arbitrary bytes.
String printableHeader(std::string_view header) {
    std::wstring text = quor::fromAnsi(header.substr(0, header.size() - 1));
    std::ranges::replace_if(text, [](wchar_t character) { return !quor::isPrint(character); }, L' ');
    return String::fromTrimmed(text);
}

void readKnownHeader(QinArchive& archive) {
    archive.readHeader();
    if (archive.version() == QinVersion::VelmoraStore) throw QinArchiveVelmoraNotSupportedException();
    if (archive.version() == QinVersion::Unknown)
        throw QinArchiveVersionNotSupportedException(printableHeader(archive.readRawHeader()));
}

void serializeNameAndVersion(QinArchive& archive, Qin& definition) {
    archive.serializeFixedText(definition.name, 8);
    archive.serializeFixedText(definition.version, 5);
}

/// Returns the text whose length the first 32 bits give; empty if the bytes end too early.
std::string_view countedTextAt(std::string_view bytes) {
    if (bytes.size() < 4) return {};
    size_t length = 0;
    // The lowest byte comes first: 05 01 00 00 gives 5 + 256 = 261. Without the cast to uint8_t,
    // bytes from 0x80 on could be extended with their sign and spoil the higher bits.
    for (size_t place = 0; place < 4; ++place) length |= size_t(uint8_t(bytes[place])) << 8 * place;
    // The subtraction can't wrap, as there are at least 4 bytes here, whereas length + 4 could
    // overflow if size_t has 32 bits.
    return length <= bytes.size() - 4 ? bytes.substr(4, length) : std::string_view();
}

/// Searches the bytes of the file for the identity, which is faster than reading all items before it.
void scanForIdentity(std::string_view bytes, Qin& definition) {
    constexpr std::string_view mark = EcuIdentity::listName;
    const EcuIdentity& own = definition.identity;
    // The mark may also occur by chance within other data. A hit therefore counts only if a JSON
    // object follows and its name and version match those of the definition; otherwise the search
    // goes on behind it.
    for (size_t place = bytes.find(mark); place != std::string_view::npos; place = bytes.find(mark, place)) {
        place += mark.size();
        const std::string_view text = countedTextAt(bytes.substr(place));
        if (!quor::trimmedLeft(text).starts_with('{')) continue;
        if (EcuIdentity found; found.parseJsonText(text) && found.name() == own.name() &&
                               quor::trimmed(found.versionValue()) == quor::trimmed(own.versionValue()))
            return definition.setIdentity(std::move(found));
        place += text.size();
    }
}

} // namespace

quor::RefCountedGuardedPtr<Qin> readQin(QinArchive& archive) {
    readKnownHeader(archive);
    const quor::RefCountedGuardedPtr<Qin> definition = new Qin;
    definition->filePath = archive.fileName();
    definition->formatVersion = archive.version();
    serializeNameAndVersion(archive, *definition);
    definition->padNameAndVersion();
    if (archive.isIdentityOnly()) {
        // Has to precede the scan, which compares its hits with this identity. If the scan finds
        // no match, this identity remains the result.
        definition->updateIdentity();
        scanForIdentity(archive.contents(), *definition);
        return definition;
    }
    if (archive.version() == QinVersion::V2_00)
        readFirstVersion(archive, *definition);
    else
        serializeSections(archive, *definition);
    // Damaged sizes are rejected before finishLoad works with the items.
    checkSizes(*definition);
    finishLoad(*definition);
    return definition;
}

quor::RefCountedGuardedPtr<Qin> readQin(const String& path) {
    QinArchive archive(path, QinArchive::Mode::Load);
    return readQin(archive);
}

EcuIdentity readQinIdentity(const String& path) {
    try {
        QinArchive archive(path, QinArchive::Mode::LoadIdentity);
        return readQin(archive)->identity;
    } catch (const std::exception&) {
        return {};
    }
}

bool canWriteQin(QinVersion version) {
    using enum QinVersion;
    // V3.08, for example, can be loaded but not written. The last condition excludes numbers
    // within the range that have no version name.
    return version == V3_06 || (version >= V3_09 && version <= Newest && qinVersionName(version));
}

void writeQin(QinArchive& archive, Qin& definition) {
    // Comes before the first write, as the sections store these counts in 8 or 16 bits.
    checkItemCounts(definition);
    archive.writeHeader();
    if (!canWriteQin(archive.version()))
        throw QinArchiveVersionNotSupportedException(*qinVersionName(archive.version()));
    serializeNameAndVersion(archive, definition);
    serializeSections(archive, definition);
    archive.close();
}

} // namespace quorcom
