/*
 * Loads and stores documents with a stricter codec, which returns errors as results instead of
 * throwing them. Loading from a file or from text ends in `require`, which turns a failed result
 * into an ArchiveCorruptedException with the place of the error. If a file can't be opened for
 * storing, the constructor only notes this, and the destructor reports it.
 */
#include "framework/serial/xml/archive_xml_doc.h"

#include "framework/base/translate.h"
#include "framework/serial/archive/archive_errors.h"
#include "framework/serial/archive/byte_order_mark.h"
#include "framework/serial/streams/stream.h"

namespace quor {

namespace {

/// Other programs write the line breaks of these texts as they are.
constexpr std::string_view textsOfLines[] = {"comment", "notes", "script"};

constexpr XmlCodec documentCodec{.pretty = true,
                                 .useTabs = false,
                                 .indentStep = 0,
                                 .checkEndTags = true,
                                 .throwOnError = false,
                                 .verbatimElements = textsOfLines};

} // namespace

ArchiveXmlDoc::ArchiveXmlDoc(ArchiveMode mode) : ArchiveXml(mode, NumberTexts::OfPeople, documentCodec) {}

ArchiveXmlDoc::ArchiveXmlDoc(const String& path, ArchiveMode mode) : ArchiveXmlDoc(mode) {
    try {
        open(path);
    } catch (const ArchiveInvalidFileException& error) {
        // Loading can't go on without a file, so it throws at once. Storing continues in memory,
        // and other kinds of exceptions leave the constructor.
        if (isLoading()) require({false, 0, 0, error.message()});
        cannotStore = true;
    }
    if (isLoading()) require(loadFile());
}

ArchiveXmlDoc::~ArchiveXmlDoc() {
    if (!cannotStore) return;
    try {
        // Runs before the destructor of ArchiveXml, while the name and the members are still
        // there.
        reportError(translate("Failed to write to \"%0\")").arg(name()));
    } catch (...) {
        // A destructor must not throw.
    }
}

XmlParseResult ArchiveXmlDoc::loadFile() {
    try {
        Stream& file = inputStream();
        const unsigned codePage = readByteOrderMark(file);
        if (codePage != codepage::latin1 && codePage != codepage::utf8)
            return {false, 0, 0, translate("Unsupported character encoding in file \"%0\"").arg(name())};
        // Reading the mark has moved the position, and the codec shall get the file from its first
        // byte.
        file.seek(0);
        return codec.readStream(startDocument(), file);
    } catch (const Exception& error) {
        // Errors in reading become results too, so they get the same message as errors in the XML.
        // Line and column are 0 because no place is known.
        return {false, 0, 0, error.message()};
    }
}

void ArchiveXmlDoc::parseBytes(std::string_view utf8) {
    require(codec.parseText(startDocument(), utf8));
}

void ArchiveXmlDoc::require(const XmlParseResult& result) const {
    if (result) return;
    throw ArchiveCorruptedException(
        String(translate("Corrupted XML Archive:\n\n\"%0\"\n\n").arg(name())) + result.message +
        String(translate("\n\nline: %0, col: %1").arg(result.line).arg(result.column)));
}

} // namespace quor
