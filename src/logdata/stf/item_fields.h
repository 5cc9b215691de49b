#pragma once

#include "framework/base/uuid.h"
#include "setup/store/can_identifiers.h"
#include "setup/store/setup_item_adaptor.h"

namespace qtr {

struct LogChannelFields;

namespace stf {

struct LogFacts;
struct LoggerCondition;
struct LoggerOptions;
class Source;

/// Copies values between the members of an object and its item. The same calls read the item and write it, so
/// its values need to be listed only once.
class ItemFields {
  public:
    /// Makes fields that read the item. If the item lacks a value, the member isn't changed.
    static ItemFields reading(SetupItemAdaptor item) { return {std::move(item), true}; }
    /// Makes fields that write to the item, but only values that have changed.
    static ItemFields writing(SetupItemAdaptor item) { return {std::move(item), false}; }

    SetupItemAdaptor item;
    const bool isReading;

    /// Copies a number. The item stores it as `Stored`.
    template <Velmora5::StoredNumber Stored, class Member>
    void number(uint16_t vid, Member& member) {
        if (!isReading)
            item.changeValueT<Stored>(vid, static_cast<Stored>(member));
        else if (const auto stored = item.getValueTP<Stored>(vid))
            member = static_cast<Member>(*stored);
    }
    /// Copies a number. Writing `none` deletes the item's value.
    template <Velmora5::StoredNumber Stored, class Member>
    void numberUnless(std::type_identity_t<Member> none, uint16_t vid, Member& member) {
        if (isReading || member != none)
            number<Stored>(vid, member);
        else
            item.deleteValue(vid);
    }
    void flag(uint16_t vid, bool& member) { number<bool>(vid, member); }
    /// Copies flags that are the bits of one number, beginning with the lowest bit. Null skips a bit.
    template <Velmora5::StoredNumber Stored>
    void bits(uint16_t vid, std::initializer_list<bool*> flags) {
        Stored packed = isReading ? 0 : item.getValueOr<Stored>(vid, 0);
        for (int bit = 0; bool* const flag : flags) {
            const Stored mask = Stored(1) << bit++;
            if (flag) packed = Stored(*flag ? packed | mask : packed & ~mask);
        }
        number<Stored>(vid, packed);
        for (int bit = 0; bool* const flag : flags)
            if (const bool isSet = packed >> bit++ & 1; flag) *flag = isSet;
    }

    /// Copies a text. Writing an empty one deletes the item's value.
    void text(uint16_t vid, quor::String& member);
    void guid(quor::Uuid& member);
    /// Copies a CAN identifier and its flags. Writing a negative one deletes the item's value.
    void canId(const CanIdPlace& place, int32_t& member);

  private:
    ItemFields(SetupItemAdaptor item, bool isReading) : item(std::move(item)), isReading(isReading) {}
};

/// Returns the CAN identifier of a log's item. If it has two, returns the extended one.
std::optional<quor::CanId> readLogCanId(const ValueInterface& item, const CanIdPlace& place);

// These copy most values of a log's items, but no rates and no references.

/// The values of the log's own item.
void logFields(ItemFields& fields, LogFacts& log);
/// An input of a logger of this type, and its CCP or XCP request.
void sourceFields(ItemFields& fields, LogChannelFields& info, uint16_t loggerType);
/// An input's record: its name, gain and raw type.
void recordFields(ItemFields& fields, Source& source);
void outputFields(ItemFields& fields, LogChannelFields& info);
void mathsFields(ItemFields& fields, LogChannelFields& info);
/// The logger's options, without light rules and zero trigger.
void optionFields(ItemFields& fields, LoggerOptions& options, uint16_t loggerType);
/// A condition, without its channel.
void conditionFields(ItemFields& fields, LoggerCondition& condition);

// Families of loggers that have the same options.

bool isXq1Family(uint16_t loggerType);
bool isXq99Family(uint16_t loggerType);
/// True for displays that record logs.
bool isDisplayLogger(uint16_t loggerType);

} // namespace stf
} // namespace qtr
