#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "framework/serial/archive/archive.h"
#include "framework/serial/xml/dom_cursor.h"
#include "framework/serial/xml/xml_codec.h"

namespace quor {

/// A place in an XML document, to which archives load or store.
struct ArchiveXmlState {
    ArchiveXmlState() { cursor.reset(*dom); }

    RCPtr<Dom> dom = new Dom;
    DomCursor cursor;
    std::string attributeName; // empty when none is entered
    bool inCData = false;
};

/// What ArchiveXml and its mementos have in common. The Base is Archive or ArchiveMemento.
template <class Base>
class ArchiveOverDom : public Base {
  public:
    /// The text of the attribute that is entered, else of the current element: nothing when that holds
    /// elements instead, or is missing.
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
    /// Throws an ArchiveException when the text can't stand in a comment.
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

/// Objects in an XML document: in memory, in a stream or in a file. A stored document is written when the
/// archive dies, unless an exception is under way; a file that can't be replaced keeps its old content, and
/// `failed` tells.
class ArchiveXml : public ArchiveOverDom<Archive> {
  public:
    explicit ArchiveXml(ArchiveMode mode);
    /// Loads the rest of the stream, or stores to it.
    ArchiveXml(Stream& stream, ArchiveMode mode);
    /// Throws an ArchiveInvalidFileException when the file can't be opened, and an ArchiveCorruptedException
    /// when it is no XML.
    ArchiveXml(const String& path, ArchiveMode mode);
    ArchiveXml(const ArchiveXml&) = delete;
    ~ArchiveXml() override;

    /// Whether the document is written with each element on its own line, indented. It is off at first.
    void setPretty(bool on);

    /// Replaces the document, and stands at its root. Throws a DomXmlException when the text is no XML; the
    /// document holds what stood before the failure then.
    virtual void parseBytes(std::string_view utf8);
    void fromString(const String& text) { parseBytes(text.toUtf8()); }
    std::string toStdString() const { return codec.writeString(*state.dom); }
    String toString() const { return toStdString(); }
    /// Replaces the document by a copy of another.
    void assignDocument(const Dom& dom);
    void writeTo(Stream& stream) const { codec.writeStream(*state.dom, stream); }

    /// For readers that go through the document on their own; null in a missing element.
    DomNode* currentNode() const { return state.cursor.node(); }

    RCPtr<ArchiveMemento> createMemento() const override;

  protected:
    ArchiveXml(ArchiveMode mode, NumberTexts numberTexts, const XmlCodec& codec);

    /// Mementos keep the old document.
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
