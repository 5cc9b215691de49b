#pragma once

#include "framework/serial/xml/archive_xml.h"

namespace quor {

/// The XML archive of setups and other documents that people edit. It tells exactly what is wrong with a
/// document. It also refuses end tags that don't match their element, and numbers with other text behind
/// them, as in "1,5".
///
/// Its documents are UTF-8, with one element per line, and without indentation.
class ArchiveXmlDoc : public ArchiveXml {
  public:
    explicit ArchiveXmlDoc(ArchiveMode mode);
    /// Throws an ArchiveCorruptedException if there is no valid document to load. When storing, throws an
    /// Exception if the file is read-only. If the file can't be stored for another reason, `failed` is
    /// emitted when the archive is destroyed.
    ArchiveXmlDoc(const String& path, ArchiveMode mode);
    ~ArchiveXmlDoc() override;

    /// Throws an ArchiveCorruptedException if the text is no XML.
    void parseBytes(std::string_view utf8) override;

  private:
    XmlParseResult loadFile();
    void require(const XmlParseResult& result) const;

    bool cannotStore = false;
};

} // namespace quor
