#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "framework/serial/archive/archive.h"
#include "framework/serial/xml/dom_cursor.h"
#include "framework/serial/xml/xml_codec.h"

namespace quor {

/// A place in an XML document, at which archives load or store.
struct ArchiveXmlState {
    ArchiveXmlState() { cursor.reset(*dom); }

    RCPtr<Dom> dom = new Dom;
    DomCursor cursor;
    std::string attributeName; // empty if no attribute is entered
    bool inCData = false;
};

/// The common part of ArchiveXml and its mementos. `Base` is Archive or ArchiveMemento.
template <class Base>
class ArchiveOverDom : public Base {
  public:
    /// Returns the text of the current attribute or element. Returns nothing if it is missing, or contains
    /// elements instead of a text.
    std::optional<std::string> readUtf8() override;
    void writeUtf8(std::string_view text) override;

    bool isStructured() const override { return true; }
    bool enterElement(std::string_view name) override;
    void leaveElement() override { state.cursor.leave(); }
    bool hasElement(std::string_view name) const override;
    bool beginCData() override;
    void endCData() override { state.inCData = false; }
    bool enterAttribute(std::string_view name) override;
    bool inAttribute() const override { return !state.attributeName.empty(); }
    void leaveAttribute() override { state.attributeName.clear(); }
    bool hasAttribute(std::string_view name) const override;
    /// Throws an ArchiveException if the text isn't allowed in a comment.
    void writeComment(const String& text) override;
    bool firstChild() override;
    bool nextNode() override;
    String currentName() const override;

  protected:
    template <class... Arguments>
    explicit ArchiveOverDom(ArchiveXmlState state, Arguments&&... arguments)
        : Base(std::forward<Arguments>(arguments)...), state(std::move(state)) {}

    ArchiveXmlState state;
};

extern template class ArchiveOverDom<Archive>;
extern template class ArchiveOverDom<ArchiveMemento>;

/// Stores objects in an XML document, or loads them. A stored document is written when the archive is
/// destroyed, unless an exception was thrown. If the file can't be written, the old file stays, and `failed`
/// is emitted.
class ArchiveXml : public ArchiveOverDom<Archive> {
  public:
    explicit ArchiveXml(ArchiveMode mode);
    /// Loads the rest of the stream, or stores to it.
    ArchiveXml(Stream& stream, ArchiveMode mode);
    /// Throws an Exception if the file can't be opened, and an ArchiveCorruptedException if it is no XML.
    ArchiveXml(const String& path, ArchiveMode mode);
    ArchiveXml(const ArchiveXml&) = delete;
    ~ArchiveXml() override;

    /// Sets whether each element is written on its own line, with indentation. This is off at first.
    void setPretty(bool on);

    /// Replaces the document, and moves to its root. Throws a DomXmlException if the text is no XML.
    virtual void parseBytes(std::string_view utf8);
    void fromString(const String& text) { parseBytes(text.toUtf8()); }
    std::string toStdString() const { return codec.writeString(*state.dom); }
    String toString() const { return toStdString(); }
    /// Replaces the document by a copy of another.
    void assignDocument(const Dom& dom);
    void writeTo(Stream& stream) const { codec.writeStream(*state.dom, stream); }

    /// Returns the current node; null in a missing element.
    DomNode* currentNode() const { return state.cursor.node(); }

    RCPtr<ArchiveMemento> createMemento() const override;

  protected:
    ArchiveXml(ArchiveMode mode, NumberTexts numberTexts, const XmlCodec& codec);

    /// Begins a new document. Mementos keep the old document.
    Dom& startDocument();

    XmlCodec codec;

  private:
    void load();
};

class ArchiveXmlMemento final : public ArchiveOverDom<ArchiveMemento> {
  public:
    ArchiveXmlMemento(const Archive& archive, const ArchiveXmlState& place)
        : ArchiveOverDom(place, archive) {}

    void copyTo(Archive& target) const override;
    RCPtr<ArchiveMemento> clone() const override;
    String toText() const override;
};

} // namespace quor
