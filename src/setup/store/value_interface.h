#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "framework/base/colour.h"
#include "framework/base/string.h"
#include "framework/base/uuid.h"
#include "setup/store/store_values.h"

/// The values of an item of a bare store or of an open setup. Changes to an open setup can be undone, and
/// views are notified of them.
///
/// An item that was removed from its setup has no values, and writing to it fails. All functions that write
/// return true if the value was written, even if a text had to be cut.
class ValueInterface {
  public:
    virtual ~ValueInterface() = default;

    /// Returns the item in its store for reading, or null if it was removed. Changes made directly to the
    /// store can't be undone.
    virtual Velmora5::ItemHandle storeItem() const = 0;

    /// Writes the bytes of a value. Missing bytes become 0.
    virtual bool setValue(uint16_t vid, std::span<const char> bytes) = 0;
    /// Deletes a value. False if the item lacks it.
    virtual bool deleteValue(uint16_t vid) = 0;
    virtual bool setUtf8(uint16_t vid, const std::string& text) = 0;
    /// Writes a text without a mark for its encoding. Readers take it as Windows-1252.
    virtual bool setRawString(uint16_t vid, const std::string& text) = 0;
    /// Writes the bytes to VID_DATA, and their number to VID_DATA_SIZE.
    virtual bool insertData(std::span<const char> bytes) = 0;

    bool hasValue(uint16_t vid) const;
    uint32_t getValueSize(uint16_t vid) const;
    /// Returns the VIDs of all values, in the store's order.
    std::vector<uint16_t> getValueList() const;

    // Numbers have 1, 2, 4 or 8 bytes. The VID decides the size: reading or writing another size throws
    // quor::InternalException.

    /// Returns nothing if the item lacks the value.
    template <Velmora5::StoredNumber T>
    std::optional<T> getValueTP(uint16_t vid) const {
        requireSize(vid, sizeof(T), "getValueTP");
        return Velmora5::findValue<T>(storeItem(), vid);
    }
    template <Velmora5::StoredNumber T>
    bool insertValueT(uint16_t vid, std::type_identity_t<T> value) {
        requireSize(vid, sizeof(T), "insertValueT");
        return setValue(vid, {reinterpret_cast<const char*>(&value), sizeof value});
    }
    /// Writes the value if it differs from the item's.
    template <Velmora5::StoredNumber T>
    bool changeValueT(uint16_t vid, std::type_identity_t<T> value) {
        return getValueTP<T>(vid) != value && insertValueT<T>(vid, value);
    }

    /// Returns the fallback if the item lacks the value, or if the VID has another size.
    template <Velmora5::StoredNumber T>
    T getValueOr(uint16_t vid, std::type_identity_t<T> fallback) const {
        return Velmora5::getValueOr<T>(storeItem(), vid, fallback);
    }
    bool getBool(uint16_t vid, bool fallback) const { return getValueOr<bool>(vid, fallback); }

    /// Returns a value of any fixed size as an integer, or 0 if the item lacks it.
    uint64_t getInteger(uint16_t vid) const;
    /// Writes the low bytes of the number, as many as the value has.
    bool setInteger(uint16_t vid, uint64_t number);

    // Texts. If the item lacks the value, `find` functions return nothing, and `get` functions an empty text.
    // VID_VERSION isn't a text: only `findRawString` reads it, the others throw std::domain_error.

    std::optional<quor::String> findString(uint16_t vid) const;
    quor::String getString(uint16_t vid) const;
    std::optional<std::string> findUtf8String(uint16_t vid) const;
    std::string getUtf8String(uint16_t vid) const;
    /// Returns the bytes of a text up to the first NUL, in any encoding.
    std::optional<std::string> findRawString(uint16_t vid) const;
    bool setString(uint16_t vid, const quor::String& text) { return setUtf8(vid, text.toUtf8()); }
    /// Writes the text if it differs from the item's.
    bool changeString(uint16_t vid, const quor::String& text);

    /// Returns the bytes of a value, or none if the item lacks it.
    Velmora5::StoredBytes getBytes(uint16_t vid) const;
    /// Writes the bytes of a value. Deletes the value if there are none.
    bool setBytes(uint16_t vid, std::span<const char> bytes);

    /// Returns the item's identifier, or the nil UUID if it has none.
    quor::Uuid getUuid() const;
    bool setUuid(const quor::Uuid& uuid);

    /// Colours are stored without alpha, and read as opaque.
    quor::ColourRgba getColour(uint16_t vid, quor::ColourRgba fallback) const;
    bool setColour(uint16_t vid, quor::ColourRgba colour);

  private:
    static void requireSize(uint16_t vid, size_t size, const char* operation);
};
