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

/// A type that stores and loads itself, by a member `serialize(Archive&)`.
template <class Value>
concept SerializesItself = requires(Value& value, Archive& archive) { value.serialize(archive); };

/// Stores the values of objects in a document, or loads them from it. The same calls do both, so that a class
/// lists its values only once. Each archive either stores or loads.
///
/// This class is the binary archive. It contains the values in the order of the calls, without names. Derived
/// classes store them in named elements and attributes. If a value is missing there, its variable stays as it
/// is. Use an archive on one thread at a time.
class Archive {
  public:
    /// How a binary archive stores texts.
    enum class TextForm {
        counted, ///< the length, a flag, then UTF-16 if the flag is set, or else single bytes
        encoded, ///< the number of bytes, then the text in the archive's code page, with a zero at its end
    };

    Archive(Stream& stream, ArchiveMode mode, TextForm textForm = TextForm::counted);
    /// Loads from a file, or stores to it. The old file is replaced when the archive is destroyed, and only
    /// if nothing has failed. Throws an Exception if the file can't be opened.
    Archive(const String& path, ArchiveMode mode);
    Archive& operator=(const Archive&) = delete;
    virtual ~Archive();

    bool isLoading() const { return mode == ArchiveMode::Load; }
    bool isBinary() const { return binary; }
    /// The file's path, for messages.
    const String& name() const { return fileName; }

    /// Stores or loads one value. Throws a BadStringConversion or an ArchiveException if a text isn't valid
    /// for the type.
    template <ArchiveNumber Number>
    Archive& serialize(Number& value);
    Archive& serialize(String& value);
    /// `value` is UTF-8.
    Archive& serialize(std::string& value);
    Archive& serialize(std::wstring& value);
    /// A text archive contains the value's name, a binary archive its number.
    template <class Enum>
        requires std::is_enum_v<Enum>
    Archive& serialize(Enum& value);
    template <SerializesItself Value>
    Archive& serialize(Value& value);
    /// Any other type needs a function `serialize(Archive&, Value&)` beside it.
    template <class Value>
        requires(!ArchiveNumber<Value> && !std::is_enum_v<Value> && !SerializesItself<Value>)
    Archive& serialize(Value& value);

    /// Stores or loads a value in a child element or attribute of its own. If that is missing, returns false,
    /// and the value stays as it is.
    template <class Value>
    bool serializeElement(std::string_view name, Value& value);
    template <class Value>
    bool serializeAttribute(std::string_view name, Value& value);
    /// Like `serializeElement`, but stores nothing if the value is the default. Before loading, set the value
    /// to the default.
    template <class Value, class Default>
    bool serializeElementUnlessDefault(std::string_view name, Value& value, const Default& defaultValue);

    /// Reads or writes plain bytes of a binary archive. Throws ArchiveReadFailException if the archive ends
    /// too early, and ArchiveWriteFailException if the bytes can't be written.
    void readBytes(void* bytes, std::size_t count);
    void writeBytes(const void* bytes, std::size_t count);

    /// Returns the current text, or nothing if its element or attribute is missing.
    std::optional<String> readString();
    void writeString(const String& text) { writeUtf8(text.toUtf8()); }
    virtual std::optional<std::string> readUtf8();
    virtual void writeUtf8(std::string_view text);

    // The elements and attributes of structured archives. A binary archive has none.

    virtual bool isStructured() const { return false; }
    /// Enters a child element: a new one when storing, and the next one with this name when loading. Every
    /// call, even a failed one, needs a call of `leaveElement`. `ArchiveScope` takes care of that.
    virtual bool enterElement(std::string_view) { return false; }
    virtual void leaveElement() {}
    virtual bool hasElement(std::string_view) const { return true; }
    /// Begins a CDATA section: what is written before `endCData` stands unchanged in the document.
    virtual bool beginCData() { return false; }
    virtual void endCData() {}
    virtual bool enterAttribute(std::string_view) { return false; }
    virtual bool inAttribute() const { return false; }
    virtual void leaveAttribute() {}
    virtual bool hasAttribute(std::string_view) const { return true; }
    virtual void writeComment(const String&) {}
    /// Enters the first child, whatever its name. If this returns false, don't call `leaveElement`.
    virtual bool firstChild() { return false; }
    /// Like `firstChild`, but enters the child after the one that was entered last.
    virtual bool nextNode() { return false; }
    /// Returns the current element's name.
    virtual String currentName() const { return {}; }
    /// Returns the current place, to come back to it. Null in a binary archive.
    virtual RCPtr<ArchiveMemento> createMemento() const;

    /// Emitted for failures that can't be thrown, for example while a destructor saves a file.
    Signal<const String&> failed;
    void reportError(const String& message) const { failed.emit(message); }

    /// Sets the code page of encoded texts. The default is Latin-1.
    void setCodePage(unsigned number) { codePage = number; }

  protected:
    /// How numbers are read from texts. `InAnyBase` ignores what follows the number, and reads an empty text
    /// as 0. `OfPeople` is for texts that people edit: the whole text has to be a number, and an empty text
    /// leaves the number as it is.
    enum class NumberTexts { InAnyBase, OfPeople };

    /// Creates a text archive without a stream.
    explicit Archive(ArchiveMode mode, NumberTexts numberTexts = NumberTexts::InAnyBase);
    /// The copy stores or loads in the same way, and notifies the same listeners. It never saves a file.
    Archive(const Archive& other);

    /// Opens the file to load from it, or to replace it once `finishStoring` succeeds.
    void open(const String& path);
    void setStream(Stream& borrowed) { stream = &borrowed; }
    Stream& inputStream() const;
    Stream& outputStream() const;

    /// Ends storing: writes the rest, and replaces the old file. Does nothing if an exception has interrupted
    /// storing. Failures are reported instead of thrown, so that destructors may call this.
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

/// A place in a structured archive. It is also an archive of its own, which shares the document and begins at
/// this place.
class ArchiveMemento : public Archive, public RCObject {
  public:
    /// Writes the content of the current element into another archive.
    virtual void copyTo(Archive& target) const = 0;
    virtual RCPtr<ArchiveMemento> clone() const = 0;
    /// Returns the whole document.
    virtual String toText() const { return {}; }

  protected:
    using Archive::Archive;
    ArchiveMemento(const Archive& place) : Archive(place) {}
    ArchiveMemento(const ArchiveMemento&) = default;
};

namespace detail {

/// Calls the function `serialize` that stands beside a type. Members of `Archive` can't call it, since their
/// own `serialize` hides it.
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
