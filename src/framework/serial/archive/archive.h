#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>

#include "framework/base/enum_traits.h"
#include "framework/base/rc_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "framework/base/text_encoding.h"
#include "framework/serial/archive/archive_scope.h"

namespace quor {

class ArchiveMemento;
class ReplacingFileStream;
class Stream;

enum class ArchiveMode { Load, Store };

template <class Value>
concept ArchiveNumber = std::is_arithmetic_v<Value>;

/// A type that moves itself, by a member `serialize(Archive&)`.
template <class Value>
concept SerializesItself = requires(Value& value, Archive& archive) { value.serialize(archive); };

/// Moves the values of objects out of a document or into one: the same calls load and store, so that a class
/// tells once what it keeps. Each archive does only one of both.
///
/// This class is the binary archive: the values in the order of the calls, without names. Its heirs keep them
/// in named elements and attributes; only there can something be missing, which leaves its variable alone.
/// One thread uses an archive at a time.
class Archive {
  public:
    /// How a binary archive holds texts.
    enum class TextForm {
        counted, ///< the number of UTF-16 units, whether they follow whole, then them or their low bytes
        encoded, ///< the number of bytes, then the text in the archive's code page, with its final zero
    };

    Archive(Stream& stream, ArchiveMode mode, TextForm textForm = TextForm::counted);
    /// Loads from a file, or stores to it: the file changes when the archive dies, and only when nothing
    /// failed. Throws ArchiveInvalidFileException when it can't be opened.
    Archive(const String& path, ArchiveMode mode);
    Archive& operator=(const Archive&) = delete;
    virtual ~Archive();

    bool isLoading() const { return mode == ArchiveMode::Load; }
    bool isBinary() const { return binary; }
    /// The file's path, for messages.
    const String& name() const { return fileName; }

    /// Moves one value. Numbers stand in text archives as texts that read back exactly. A text that is no
    /// number throws BadStringConversion.
    template <ArchiveNumber Number>
    Archive& serialize(Number& value);
    Archive& serialize(String& value);
    /// The text is UTF-8 in memory.
    Archive& serialize(std::string& value);
    Archive& serialize(std::wstring& value);
    /// By its name in text archives, else as a number of 32 bits.
    template <class Enum>
        requires std::is_enum_v<Enum>
    Archive& serialize(Enum& value);
    template <SerializesItself Value>
    Archive& serialize(Value& value);
    /// Any other type brings a function `serialize(Archive&, Value&)` beside it.
    template <class Value>
        requires(!ArchiveNumber<Value> && !std::is_enum_v<Value> && !SerializesItself<Value>)
    Archive& serialize(Value& value);

    /// Moves a value in a child element or attribute of its own. False, and the value stays, when that is
    /// missing.
    template <class Value>
    bool serializeElement(std::string_view name, Value& value);
    template <class Value>
    bool serializeAttribute(std::string_view name, Value& value);
    /// Stores nothing when the value is the default. Set the default before loading.
    template <class Value, class Default>
    bool serializeElementUnlessDefault(std::string_view name, Value& value, const Default& defaultValue);

    /// Bytes of a binary archive as they are. What ends early throws ArchiveReadFailException, what can't be
    /// written ArchiveWriteFailException.
    void readBytes(void* bytes, std::size_t count);
    void writeBytes(const void* bytes, std::size_t count);

    /// The text at this place; nothing when this place is missing.
    std::optional<String> readString();
    void writeString(const String& text) { writeUtf8(text.toUtf8()); }
    virtual std::optional<std::string> readUtf8();
    virtual void writeUtf8(std::string_view text);

    // The elements and attributes of structured archives. A binary archive has none: entering one fails
    // there, while asking for one succeeds, so that whoever asks first moves every value.

    virtual bool isStructured() const { return false; }
    /// Makes a new child element when storing. When loading, enters the next one of that name. Each call
    /// needs its `leaveElement`, also when it fails; `ArchiveScope` sees to that.
    virtual bool enterElement(std::string_view) { return false; }
    virtual void leaveElement() {}
    virtual bool hasElement(std::string_view) const { return true; }
    /// What is written up to `endCData` stands in the document without any change.
    virtual bool beginCData() { return false; }
    virtual void endCData() {}
    virtual bool enterAttribute(std::string_view) { return false; }
    virtual bool inAttribute() const { return false; }
    virtual void leaveAttribute() {}
    virtual bool hasAttribute(std::string_view) const { return true; }
    virtual void writeComment(const String&) {}
    /// Enters the first child, whatever its name. Nothing changes, and nothing is to be left, when that
    /// fails.
    virtual bool firstChild() { return false; }
    /// Enters the child behind the one that was entered last, or the first one. It fails as `firstChild`
    /// does.
    virtual bool nextNode() { return false; }
    /// The current element's name.
    virtual String currentName() const { return {}; }
    /// This place, to come back to; null when the archive has no places.
    virtual RCPtr<ArchiveMemento> createMemento() const;

    /// Tells of failures that can't be thrown, such as one while a file is saved by a destructor.
    Signal<const String&> failed;
    void reportError(const String& message) const { failed.emit(message); }

    /// The code page of encoded texts: Latin-1 unless told otherwise.
    void setCodePage(unsigned number) { codePage = number; }

  protected:
    /// How the texts of numbers are read: in any base, from their beginning, where an empty one is 0; or to
    /// their end, as people edit them, where an empty one leaves the value alone.
    enum class NumberTexts { InAnyBase, OfPeople };

    /// A text archive, without a stream yet.
    explicit Archive(ArchiveMode mode, NumberTexts numberTexts = NumberTexts::InAnyBase);
    /// A copy moves values the same way and tells the same listeners. It never saves: a text archive's copy
    /// has no stream, and a binary one's has it only when it belongs to somebody else.
    Archive(const Archive& other);

    /// Opens the file to load from, or to replace once `finishStoring` succeeds.
    void open(const String& path);
    void setStream(Stream& borrowed) { stream = &borrowed; }
    Stream& inputStream() const;
    Stream& outputStream() const;

    /// Ends storing: writes the rest, then puts the new file in the old one's place. Does nothing when it was
    /// called before, or while an exception is under way that began after the archive did. Failures keep the
    /// old file and are reported, not thrown; so this is for destructors.
    void finishStoring(const std::function<void(Stream&)>& writeRest = {}) noexcept;

  private:
    void writeCounted(std::string_view text);
    std::string readCounted();
    void writeEncoded(std::string_view text);
    std::string readEncoded();
    std::string readBlock(std::uint64_t count);

    const ArchiveMode mode;
    const bool binary;
    const NumberTexts numberTexts = NumberTexts::InAnyBase;
    const TextForm textForm = TextForm::counted;
    unsigned codePage = codepage::latin1;
    String fileName;
    Stream* stream = nullptr;
    std::unique_ptr<Stream> inputFile;
    std::unique_ptr<ReplacingFileStream> outputFile;
    const int exceptionsAtStart;
};

/// A place in a structured archive, and an archive itself: it shares the document, and goes on from there on
/// its own.
class ArchiveMemento : public Archive, public RCObject {
  public:
    /// Writes the content of the current element into another archive.
    virtual void copyTo(Archive& target) const = 0;
    virtual RCPtr<ArchiveMemento> clone() const = 0;
    /// The whole document.
    virtual String toText() const { return {}; }

  protected:
    using Archive::Archive;
    ArchiveMemento(const Archive& place) : Archive(place) {}
    ArchiveMemento(const ArchiveMemento&) = default;
};

namespace detail {

/// Outside of the class, where its members don't hide the functions.
template <class Value>
void serializeByFunction(Archive& archive, Value& value) {
    serialize(archive, value);
}

} // namespace detail

template <class Enum>
    requires std::is_enum_v<Enum>
Archive& Archive::serialize(Enum& value) {
    if (binary) {
        auto number = static_cast<std::int32_t>(value);
        serialize(number);
        value = static_cast<Enum>(number);
    } else if (!isLoading()) {
        writeString(EnumTraits<Enum>::instance().toString(value));
    } else if (const auto text = readString()) {
        value = EnumTraits<Enum>::instance().fromString(*text);
    }
    return *this;
}

template <SerializesItself Value>
Archive& Archive::serialize(Value& value) {
    value.serialize(*this);
    return *this;
}

template <class Value>
    requires(!ArchiveNumber<Value> && !std::is_enum_v<Value> && !SerializesItself<Value>)
Archive& Archive::serialize(Value& value) {
    detail::serializeByFunction(*this, value);
    return *this;
}

template <class Value>
bool Archive::serializeElement(std::string_view name, Value& value) {
    const ArchiveScope element(name, *this);
    if (element) serialize(value);
    return bool(element);
}

template <class Value>
bool Archive::serializeAttribute(std::string_view name, Value& value) {
    const ArchiveValueScope attribute(name, *this);
    if (attribute) serialize(value);
    return bool(attribute);
}

template <class Value, class Default>
bool Archive::serializeElementUnlessDefault(std::string_view name, Value& value,
                                            const Default& defaultValue) {
    return (isLoading() || value != defaultValue) && serializeElement(name, value);
}

extern template Archive& Archive::serialize(bool&);
extern template Archive& Archive::serialize(char&);
extern template Archive& Archive::serialize(signed char&);
extern template Archive& Archive::serialize(unsigned char&);
extern template Archive& Archive::serialize(short&);
extern template Archive& Archive::serialize(unsigned short&);
extern template Archive& Archive::serialize(int&);
extern template Archive& Archive::serialize(unsigned&);
extern template Archive& Archive::serialize(long&);
extern template Archive& Archive::serialize(unsigned long&);
extern template Archive& Archive::serialize(long long&);
extern template Archive& Archive::serialize(unsigned long long&);
extern template Archive& Archive::serialize(float&);
extern template Archive& Archive::serialize(double&);
extern template Archive& Archive::serialize(long double&);

} // namespace quor
