#pragma once

#include "framework/base/uuid.h"
#include "setup/store/can_identifiers.h"
#include "setup/store/setup_item_adaptor.h"

namespace qtr {

struct LogChannelFields;
class LogChannelInfo;

namespace stf {

struct LogFacts;
struct LoggerCondition;
struct LoggerOptions;
class Source;

/// Moves members between an object and the values of its item, one way or the other. Whoever lists the values
/// of an item once with it can read and write that item.
class ItemFields {
  public:
    /// What the item lacks keeps the member as it is, so that new objects have the defaults.
    static ItemFields reading(SetupItemAdaptor item) { return {std::move(item), true}; }
    /// Writes only what changes.
    static ItemFields writing(SetupItemAdaptor item) { return {std::move(item), false}; }

    SetupItemAdaptor item;
    const bool isReading;

    /// A number that the item holds as `Stored`.
    template <Velmora5::StoredNumber Stored, class Member>
    void number(uint16_t vid, Member& member) {
        if (!isReading)
            item.changeValueT<Stored>(vid, static_cast<Stored>(member));
        else if (const auto stored = item.getValueTP<Stored>(vid))
            member = static_cast<Member>(*stored);
    }
    /// One that is deleted where it is `none`.
    template <Velmora5::StoredNumber Stored, class Member>
    void numberUnless(std::type_identity_t<Member> none, uint16_t vid, Member& member) {
        if (isReading || member != none)
            number<Stored>(vid, member);
        else
            item.deleteValue(vid);
    }
    void flag(uint16_t vid, bool& member) { number<bool>(vid, member); }
    /// Flags that are the bits of one number, the lowest first. Writing leaves all others as they are, also
    /// those for which null stands.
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

    /// Empty ones are deleted.
    void text(uint16_t vid, quor::String& member);
    void guid(quor::Uuid& member);
    /// The identifier with its flags. One that is negative is deleted.
    void canId(const CanIdPlace& place, int32_t& member);

  private:
    ItemFields(SetupItemAdaptor item, bool isReading) : item(std::move(item)), isReading(isReading) {}
};

/// Where an item of a log has two identifiers, the extended one counts.
std::optional<quor::CanId> readLogCanId(const ValueInterface& item, const CanIdPlace& place);

// What items of a log hold, beside their rates and references.

/// Those of the log's own item.
void logFields(ItemFields& fields, LogFacts& log);
/// An input, as loggers of a type hold it, with the item of its CCP or XCP request.
void sourceFields(ItemFields& fields, LogChannelFields& info, uint16_t loggerType);
/// The record that tells rate and raw type of an input.
void recordFields(ItemFields& fields, Source& source);
void outputFields(ItemFields& fields, LogChannelFields& info);
void mathsFields(ItemFields& fields, LogChannelFields& info);
/// Without the light rules and the zero trigger.
void optionFields(ItemFields& fields, LoggerOptions& options, uint16_t loggerType);
/// Without its channel.
void conditionFields(ItemFields& fields, LoggerCondition& condition);

// Loggers that have their options in common.

bool isXq1Family(uint16_t loggerType);
bool isXq99Family(uint16_t loggerType);
/// Displays that log. Their sources tell by their TID what they record.
bool isDisplayLogger(uint16_t loggerType);

} // namespace stf
} // namespace qtr
