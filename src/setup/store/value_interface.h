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

/// The values of one item, wherever it stands: in a store that somebody builds, or in the open setup, where
/// every change can be undone and is told to whoever shows it.
///
/// An item that was removed from its setup has no values and takes none. All writes answer whether the value
/// was written; a text that was cut to fit counts as written.
class ValueInterface {
  public:
    virtual ~ValueInterface() = default;

    /// The item in its store, to read from; null once it was removed. What is written there directly can't be
    /// undone.
    virtual Velmora5::ItemHandle storeItem() const = 0;

    /// Writes a value's content. Where its VID has more bytes than these, the others are zeros.
    virtual bool setValue(uint16_t vid, std::span<const char> bytes) = 0;
    /// False also for a value that the item lacks.
    virtual bool deleteValue(uint16_t vid) = 0;
    virtual bool setUtf8(uint16_t vid, const std::string& text) = 0;
    /// Writes a text without telling its encoding: Windows-1252.
    virtual bool setRawString(uint16_t vid, const std::string& text) = 0;
    /// Makes the bytes the item's VID_DATA and their number its VID_DATA_SIZE.
    virtual bool insertData(std::span<const char> bytes) = 0;

    bool hasValue(uint16_t vid) const;
    uint32_t getValueSize(uint16_t vid) const;
    /// The numbers of all values, in the store's order.
    std::vector<uint16_t> getValueList() const;

    // Numbers of 1, 2, 4 or 8 bytes. Values of a VID have one size: reading or writing another one throws
    // quor::InternalException.

    /// Nothing when the item lacks the value.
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
    /// Writes only what the item doesn't hold yet. What is no number is always written.
    template <Velmora5::StoredNumber T>
    bool changeValueT(uint16_t vid, std::type_identity_t<T> value) {
        return getValueTP<T>(vid) != value && insertValueT<T>(vid, value);
    }

    /// The fallback when the item lacks the value or its VID has another size.
    template <Velmora5::StoredNumber T>
    T getValueOr(uint16_t vid, std::type_identity_t<T> fallback) const {
        return Velmora5::getValueOr<T>(storeItem(), vid, fallback);
    }
    bool getBool(uint16_t vid, bool fallback) const { return getValueOr<bool>(vid, fallback); }

    /// A value of fixed size as an integer, whatever its size; 0 when the item lacks it.
    uint64_t getInteger(uint16_t vid) const;
    /// Writes as many of the number's low bytes as the value has.
    bool setInteger(uint16_t vid, uint64_t number);

    // Texts. `find` tells a value that the item lacks from an empty one, `get` gives an empty text for both.
    // VID_VERSION isn't a text: asking for it throws std::domain_error.

    std::optional<quor::String> findString(uint16_t vid) const;
    quor::String getString(uint16_t vid) const;
    std::optional<std::string> findUtf8String(uint16_t vid) const;
    std::string getUtf8String(uint16_t vid) const;
    /// The bytes up to the first NUL, whatever their encoding.
    std::optional<std::string> findRawString(uint16_t vid) const;
    bool setString(uint16_t vid, const quor::String& text) { return setUtf8(vid, text.toUtf8()); }
    /// Writes only a text that the item doesn't hold yet.
    bool changeString(uint16_t vid, const quor::String& text);

    /// A value's content; empty when the item lacks it.
    Velmora5::StoredBytes getBytes(uint16_t vid) const;
    /// No bytes delete the value.
    bool setBytes(uint16_t vid, std::span<const char> bytes);

    /// The item's identifier; nil when it has none.
    quor::Uuid getUuid() const;
    bool setUuid(const quor::Uuid& uuid);

    /// Colours are stored without alpha and always opaque.
    quor::ColourRgba getColour(uint16_t vid, quor::ColourRgba fallback) const;
    bool setColour(uint16_t vid, quor::ColourRgba colour);

  private:
    static void requireSize(uint16_t vid, size_t size, const char* operation);
};
