#pragma once

#include "framework/serial/xml/archive_xml.h"

namespace quor {

/// The XML archive of settings and other files that people edit. It tells exactly what is wrong with a
/// document, also when an end tag isn't that of its element, and refuses a number with anything behind it, or
/// with a comma in it.
///
/// Its documents have one element a line, without indentation. They are UTF-8.
class ArchiveXmlDoc : public ArchiveXml {
  public:
    explicit ArchiveXmlDoc(ArchiveMode mode);
    /// Throws an ArchiveCorruptedException when there is no good document to load. A file that can't be
    /// stored is told by `failed` when the archive dies.
    ArchiveXmlDoc(const String& path, ArchiveMode mode);
    ~ArchiveXmlDoc() override;

    /// Throws an ArchiveCorruptedException when the text is no XML.
    void parseBytes(std::string_view utf8) override;

  private:
    XmlParseResult loadFile();
    void require(const XmlParseResult& result) const;

    bool cannotStore = false;
};

} // namespace quor
