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

/// Reads or writes the fields of a definition file in the format of any version. Every `serialize` function
/// sets its argument when loading, and writes it when storing.
///
/// Throws quor::ArchiveReadFailException when the data ends too early.
class QinArchive {
  public:
    enum class Mode {
        Load,
        LoadIdentity, ///< reads only the identity of the definition, without checking the signature
        Store,
    };
    /// Data of a record that can't be stored in versions before `firstVersion`.
    struct Loss {
        QinVersion firstVersion;
        bool applies;
        const char* warning;
    };

    static constexpr size_t headerSize = 64, signatureSize = 32;
    static constexpr size_t oldUnitsSize = 6; ///< the size of the field for units before V3.23
    /// The setting that holds the key of signatures, as 32 hexadecimal digits.
    static constexpr const char* signatureKeySetting = "ecu/qin_signature_key";

    /// When loading, the constructor reads the whole file, and throws SystemException if that fails. When
    /// storing, `close` writes the file.
    QinArchive(const quor::String& path, Mode mode);
    /// Loads from these bytes.
    explicit QinArchive(std::string bytes, QinVersion version = QinVersion::Newest);
    /// Stores into memory only.
    explicit QinArchive(QinVersion version);
    QinArchive(const QinArchive&) = delete;

    /// Emitted with a message when the version can't hold some data.
    quor::Signal<quor::String> warnings;

    /// Finishes storing: signs the contents if necessary, and replaces the file. Before this call, the file
    /// isn't changed.
    void close();

    bool isLoading() const { return mode != Mode::Store; }
    bool isStoring() const { return mode == Mode::Store; }
    bool isIdentityOnly() const { return mode == Mode::LoadIdentity; }
    const quor::String& fileName() const { return path; }
    QinVersion version() const { return formatVersion; }
    /// True if the archive's version is this one or a later one.
    bool isFrom(QinVersion version) const { return formatVersion >= version; }
    std::string_view contents() const { return buffer; }
    size_t position() const { return cursor; }
    void setPosition(size_t position) { cursor = position; }

    // From V3.31 on, a signature follows the header.

    /// Reads the version from the file. It is Unknown or VelmoraStore if the file has another format. Throws
    /// QinArchiveSignatureException if the signature is wrong.
    void readHeader();
    /// Throws QinArchiveVersionNotSupportedException if the version has no `qinVersionName`.
    void writeHeader();
    std::string_view readRawHeader() const;

    /// Emits `warnings` with the translated text. The argument replaces its placeholder.
    void warn(const quor::String& text) const;
    void warn(const quor::String& text, const quor::String& argument) const;
    /// When storing, emits the warnings for the losses that apply in this version.
    void warnOfLosses(std::initializer_list<Loss> losses, const quor::String& argument = {}) const;

    std::string_view read(size_t count);
    void write(std::string_view bytes);
    /// When storing, writes so many zeros. When loading, skips so many bytes.
    void skipReserved(size_t count);
    /// Before V3.16, pads the record that began at `start` to this size.
    void padOldRecord(size_t start, size_t size);
    template <class Field>
    void writeValue(Field field) {
        serialize(field);
    }
    /// Writes the text in code page 437, cut or filled with zeros to this size. The last byte is always zero.
    void writeTerminatedText(const quor::String& text, size_t size);

    /// Numbers, booleans and enumerations take as many bytes as their C++ types.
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
    /// Reads or writes a text, preceded by its length.
    void serialize(quor::String& text);
    void serialize(std::string& utf8);
    /// Throws quor::ArchiveException if the version can't hold the size of the range.
    void serialize(DataRef& dataRef);
    void serialize(quor::units::UnitID& units);
    void serialize(std::map<quor::String, quor::String>& texts);
    template <class Element>
    void serialize(std::vector<Element>& list) {
        serializeList(list, [this](Element& element) { serialize(element); });
    }
    /// Reads or writes several fields, one after the other.
    template <class... Fields>
        requires(sizeof...(Fields) > 1)
    void serialize(Fields&... fields) {
        (serialize(fields), ...);
    }

    /// Reads or writes a field that has the type `Stored` in the file.
    template <class Stored, class Field>
    void serializeAs(Field& field) {
        serializeThrough(Stored(field), [&](Stored stored) { field = Field(stored); });
    }
    /// Reads or writes a field with a getter and a setter. `field` is its present value. The setter is only
    /// called when loading.
    template <class Field, class Setter>
    void serializeThrough(Field field, Setter set) {
        serialize(field);
        if (isLoading()) set(std::move(field));
    }
    /// Reads or writes a count of 32 bits, and returns it. Each counted element has to take at least one byte
    /// in the file.
    uint32_t serializeCount(size_t count);
    /// Reads or writes a list, preceded by the count of its elements. Loading reserves no memory, as a wrong
    /// count could exhaust it.
    template <class Element, class Serializer>
    void serializeList(std::vector<Element>& list, Serializer serializeElement) {
        const uint32_t count = serializeCount(list.size());
        if (isLoading()) list.clear();
        for (uint32_t index = 0; index < count; ++index)
            serializeElement(isLoading() ? list.emplace_back() : list[index]);
    }

    /// Reads or writes a text in Windows-1252, cut or filled with zeros to this size.
    void serializeFixedText(quor::String& text, size_t size);
    /// Reads or writes a text in code page 437, cut or filled with zeros to this size. From V3.23 on, the
    /// text is preceded by its length instead.
    void serializeLegacyText(quor::String& text, size_t size);

    /// Reads or writes a number, preceded by its type.
    void serializeFull(quor::TaggedNumber& number);
    void serializeAsInt32(quor::TaggedNumber& number);
    void serializeAsDouble(quor::TaggedNumber& number);
    /// Loading gives a double.
    void serializeAsFloat(quor::TaggedNumber& number);
    /// Reads or writes a mask in 32 bits. Emits a warning if a stored mask has more.
    void serializeBitmask(uint64_t& mask);

    /// Reads or writes only the limits and the points of a table.
    void serializeQinBlock(FunctionTable& table);
    /// Reads or writes everything of a table that the version can hold.
    void serializeQin(FunctionTable& table);
    /// Reads or writes a table that several objects may share. `form` is one of the two functions above.
    /// Loading makes a new table.
    void serializeSharedTable(std::shared_ptr<const FunctionTable>& table,
                              void (QinArchive::*form)(FunctionTable&));

  private:
    /// Reads a number and returns it, or writes `bits` and returns them.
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

/// Returns the key that a setting holds as 32 hexadecimal digits. Throws quor::ArchiveException for any other
/// text.
std::array<uint8_t, 16> keyFromSetting(const char* setting, const char* defaultDigits);

} // namespace quorcom
