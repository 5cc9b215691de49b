#pragma once

#include "framework/serial/xml/archive_xml.h"

namespace quor {

/// The XML archive of setups and other documents that people edit. Unlike ArchiveXml, it refuses end tags
/// that don't match their element, and numbers such as "1,5".
class ArchiveXmlDoc : public ArchiveXml {
  public:
    explicit ArchiveXmlDoc(ArchiveMode mode);
    /// Throws an ArchiveCorruptedException if there is no valid document to load. Throws an Exception if the
    /// file to replace is read-only. After any other error, the destructor emits `failed`.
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
