#pragma once

#include <array>
#include <bit>
#include <cstdint>
#include <initializer_list>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "ecu/archive/data_ref.h"
#include "ecu/archive/qin_version.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "framework/base/tagged_number.h"
#include "framework/units/unit_id.h"

struct FunctionTable;

namespace quorcom {

/// The bytes of a definition file, all in memory, and the forms of its fields in each version. Every
/// `serialize` reads its field while the archive is loading, and otherwise writes it and leaves it alone.
///
/// Reading beyond the end throws quor::ArchiveReadFailException, as does a count of more than the rest can
/// hold.
class QinArchive {
  public:
    enum class Mode {
        Load,
        LoadIdentity, ///< only to see whose file it is: the signature isn't checked
        Store,
    };
    /// What a record has that only later versions can hold.
    struct Loss {
        QinVersion firstVersion;
        bool applies;
        const char* warning;
    };

    static constexpr size_t headerSize = 64, signatureSize = 32;
    static constexpr size_t oldUnitsSize = 6; ///< before V3.23
    /// The setting that holds the key of signatures, as 32 hexadecimal digits.
    static constexpr const char* signatureKeySetting = "ecu/qin_signature_key";

    /// Loading reads the file now, and throws SystemException when it can't. Storing touches it in `close`.
    QinArchive(const quor::String& path, Mode mode);
    /// Loads from these bytes.
    explicit QinArchive(std::string bytes, QinVersion version = QinVersion::Newest);
    /// Stores into memory alone.
    explicit QinArchive(QinVersion version);
    QinArchive(const QinArchive&) = delete;

    /// Something is lost, since the version can't hold it.
    quor::Signal<quor::String> warnings;

    /// Ends storing: signs what has a header, and replaces the file. When that throws, and when it is never
    /// called, the file stays as it was.
    void close();

    bool isLoading() const { return mode != Mode::Store; }
    bool isStoring() const { return mode == Mode::Store; }
    bool isIdentityOnly() const { return mode == Mode::LoadIdentity; }
    const quor::String& fileName() const { return path; }
    QinVersion version() const { return formatVersion; }
    /// Whether its version is this one or a later one.
    bool isFrom(QinVersion version) const { return formatVersion >= version; }
    std::string_view contents() const { return buffer; }
    size_t position() const { return cursor; }
    void setPosition(size_t position) { cursor = position; }

    // Both forms of the header include the signature, from V3.31 on: the body follows at once.

    /// Takes the version from the file; it may be one without a name. Throws QinArchiveSignatureException.
    void readHeader();
    /// Throws QinArchiveVersionNotSupportedException for a version without a name.
    void writeHeader();
    std::string_view readRawHeader() const;

    /// Translates the text, and fills its placeholder if it has one.
    void warn(const quor::String& text) const;
    void warn(const quor::String& text, const quor::String& argument) const;
    /// While storing, warns of those that this version suffers.
    void warnOfLosses(std::initializer_list<Loss> losses, const quor::String& argument = {}) const;

    std::string_view read(size_t count);
    void write(std::string_view bytes);
    /// Bytes that are written as zeros and ignored.
    void skipReserved(size_t count);
    /// Before V3.16, fills the record that began at that position up to its size.
    void padOldRecord(size_t start, size_t size);
    template <class Field>
    void writeValue(Field field) {
        serialize(field);
    }
    /// So many bytes of code page 437, of which the last is always zero.
    void writeTerminatedText(const quor::String& text, size_t size);

    /// Numbers, truth values and enumerations have as many bytes as their types.
    template <class Number>
        requires std::is_arithmetic_v<Number> || std::is_enum_v<Number>
    void serialize(Number& number) {
        if constexpr (std::is_floating_point_v<Number>) {
            using Bits = std::conditional_t<sizeof(Number) == 4, uint32_t, uint64_t>;
            number = std::bit_cast<Number>(Bits(exchange(std::bit_cast<Bits>(number), sizeof number)));
        } else {
            number = Number(exchange(uint64_t(number), sizeof number));
        }
    }
    /// A text behind its length. Throws quor::ArchiveException for a length beyond 2^27.
    void serialize(quor::String& text);
    /// The same for UTF-8. From V3.23 on any bytes are kept.
    void serialize(std::string& utf8);
    /// Before V3.16, storing one of more than 2 bytes throws quor::ArchiveException.
    void serialize(DataRef& dataRef);
    void serialize(quor::units::UnitID& units);
    void serialize(std::map<quor::String, quor::String>& texts);
    template <class Element>
    void serialize(std::vector<Element>& list) {
        serializeList(list, [this](Element& element) { serialize(element); });
    }
    /// Several fields, one after the other.
    template <class... Fields>
        requires(sizeof...(Fields) > 1)
    void serialize(Fields&... fields) {
        (serialize(fields), ...);
    }

    /// A field that the file holds in another type.
    template <class Stored, class Field>
    void serializeAs(Field& field) {
        serializeThrough(Stored(field), [&](Stored stored) { field = Field(stored); });
    }
    /// A field behind a getter and a setter. The setter is called for loading alone.
    template <class Field, class Setter>
    void serializeThrough(Field field, Setter set) {
        serialize(field);
        if (isLoading()) set(std::move(field));
    }
    /// A count of 32 bits, of things that take a byte at least.
    uint32_t serializeCount(size_t count);
    /// Elements behind their count. Loading replaces them, and takes memory only for those that are there.
    template <class Element, class Serializer>
    void serializeList(std::vector<Element>& list, Serializer serializeElement) {
        const uint32_t count = serializeCount(list.size());
        if (isLoading()) list.clear();
        for (uint32_t index = 0; index < count; ++index)
            serializeElement(isLoading() ? list.emplace_back() : list[index]);
    }

    /// So many bytes of Windows-1252, cut or filled with zeros.
    void serializeFixedText(quor::String& text, size_t size);
    /// The same in code page 437, and from V3.23 on a text behind its length.
    void serializeLegacyText(quor::String& text, size_t size);

    /// A number behind its type.
    void serializeFull(quor::TaggedNumber& number);
    void serializeAsInt32(quor::TaggedNumber& number);
    void serializeAsDouble(quor::TaggedNumber& number);
    /// Reading gives a double.
    void serializeAsFloat(quor::TaggedNumber& number);
    /// In 32 bits, with a warning if it has more.
    void serializeBitmask(uint64_t& mask);

    /// A table as it follows the records of options, parameters, tables and maps: limits and points alone, in
    /// numbers of 32 bits. Storing more than 65535 points throws quor::narrow_cast_error.
    void serializeQinBlock(FunctionTable& table);
    /// A table with all that the version holds of it.
    void serializeQin(FunctionTable& table);
    /// One of these two forms for a table that objects share. Loading makes a new one.
    void serializeSharedTable(std::shared_ptr<const FunctionTable>& table,
                              void (QinArchive::*form)(FunctionTable&));

  private:
    /// Answers what was read, or what it was given.
    uint64_t exchange(uint64_t bits, size_t size);
    size_t serializeTextLength(size_t length);
    void serializePaddedText(quor::String& text, size_t size, unsigned codePage);
    void serializeOldDataRef(DataRef& dataRef);
    size_t remaining() const { return cursor < buffer.size() ? buffer.size() - cursor : 0; }
    std::string computeSignature() const;

    Mode mode;
    QinVersion formatVersion = QinVersion::Newest;
    quor::String path;
    std::string buffer;
    size_t cursor = 0;
    bool awaitsSignature = false;
};

/// The key that a setting holds as 32 hexadecimal digits. Throws quor::ArchiveException for any other text.
std::array<uint8_t, 16> keyFromSetting(const char* setting, const char* defaultDigits);

} // namespace quorcom
