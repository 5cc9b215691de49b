/*
 * Keeps track of comparisons whose limit stands for a text, when other numbers give the same limit
 * another text. labelExchangedTexts() takes the former numbers once the channels have their new
 * ones, and stores the limit and its former text at the reference through which the comparison
 * reads. findExchangedText() later compares this label with the present text, and ignores it once
 * the comparison no longer has that limit. labelCopiedTexts() puts such labels on the copy of an
 * item, and forgetExchangedText() removes one.
 */
#include "setup/channels/exchanged_texts.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_names.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/sensors/bit_string_table.h"
#include "setup/store/ids.h"

using quor::RCPtr;
using quor::String;

namespace {

constexpr uint16_t limitVid = VID_DOUBLE, textVid = VID_VARSTR;

ReceivedNumbers numbersOf(const RCPtr<SetupItem>& channel) {
    const RCPtr<SetupItem> number = getXref(*channel, RID_RAW_COMPANION);
    ReceivedNumbers numbers;
    // The scaling is that of the raw number if the channel has one. Without a multiplier or an
    // offset, the limit is the received number itself.
    if (const RCPtr<SetupItem> scale = (number ? number : channel)->getReference(RID_SENSOR))
        numbers.scaling = {scale->getValueOr<double>(VID_MULTIPLIER, 1),
                           scale->getValueOr<double>(VID_OFFSET, 0)};
    BitStringTable table;
    // Without a raw companion there are no texts, and textOf() then finds none for any limit.
    if (number) table.load(channel->getReference(RID_SENSOR).get());
    for (const BitStringEntry& entry : table.items) numbers.texts[entry.mask] = entry.string;
    return numbers;
}

double labelledLimit(const SetupItemAdaptor& reference) {
    return reference.getValueOr<double>(limitVid, 0);
}

String textOf(const ReceivedNumbers& numbers, double limit) {
    const auto [factor, offset] = numbers.scaling;
    // Undoes the scaling: with a factor of 0.5 and an offset of 10, a limit of 12 was received as
    // 4. A limit of 12.2 is rounded to 4 as well, but 4 makes 12 again, so the next line finds
    // that it has no text.
    const double received = std::round((limit - offset) / factor);
    // Written with a negation so that NaN fails too, which a factor of 0 can give, as it can
    // infinity. The bound keeps the number within the range of int64_t.
    if (!(std::abs(received) < 9e18) || std::abs(received * factor + offset - limit) > 1e-9) return {};
    // Goes through int64_t because a negative double can't be converted to an unsigned type
    // directly. -1 becomes the mask with all 64 bits set.
    const auto found = numbers.texts.find(uint64_t(int64_t(received)));
    return found == numbers.texts.end() ? String() : found->second;
}

bool comparesWith(const ChannelLimits& comparison, double limit) {
    return std::ranges::any_of(comparison.numbers, [limit](const ChannelLimits::Number& number) {
        // Exact equality will do, since a label holds a copy of the limit and not a result of
        // calculation.
        return number.kind == ChannelLimits::Kind::Value &&
               number.holder.getValueOr<double>(number.vid, 0) == limit;
    });
}

struct TextLabel {
    double limit;
    String text;

    void writeTo(SetupItemAdaptor reference) const {
        reference.insertValueT<double>(limitVid, limit);
        reference.setString(textVid, text);
    }
};

RCPtr<SetupItem> comparedChannel(const ChannelLimits& comparison) {
    return dynamic_cast<SetupItem*>(comparison.channel().setupNode().get());
}

/// The first limit that has a text, unless it has the same in other numbers.
std::optional<TextLabel> findText(const ChannelLimits& comparison, const ReceivedNumbers& numbers,
                                  const ReceivedNumbers* others = nullptr) {
    for (const ChannelLimits::Number& number : comparison.numbers) {
        const auto limit = number.holder.getValueOr<double>(number.vid, 0);
        const String text = textOf(numbers, limit);
        // A limit whose text is the same in both is passed over, and the search goes on with the
        // next number.
        if (!text.empty() && (!others || text != textOf(*others, limit))) return TextLabel{limit, text};
    }
    return std::nullopt;
}

void visitLogicChannel(const SetupItemAdaptor& channel, const ComparisonVisitor& visit) {
    uint16_t input = RID_INPUT;
    // Conditions and inputs belong together by their order: the first compares RID_INPUT, the
    // second the reference after it.
    for (const SetupItemAdaptor condition : channel.getReference(RID_SENSOR).childRange(TID_GROUP))
        visit({channel, input++, {{condition, VID_DOUBLE, ChannelLimits::Kind::Value}}});
}

/// Its other limits are the ends of scales.
void visitGauge(const SetupItemAdaptor& gauge, const ComparisonVisitor& visit) {
    for (uint16_t level = 0; level < 4; ++level) {
        // The ids of the sources and those of the thresholds each have to be consecutive, as
        // `level` is added to both.
        const auto input = uint16_t(RID_WARNING_1_SOURCE + level);
        const auto limit = uint16_t(VID_WARNING_1_THRESHOLD + level);
        if (gauge.findReferenceItem(input))
            visit({gauge, input, {{gauge, limit, ChannelLimits::Kind::Value}}});
    }
}

} // namespace

void forEachComparison(const SetupItemAdaptor& item, const ComparisonVisitor& visit) {
    if (item.getTid() == TID_GAUGE) return visitGauge(item, visit);
    if (item.getTid() == TID_SCREEN_PAGES) {
        for (const SetupItemAdaptor gauge : item.childRange(TID_GAUGE)) visitGauge(gauge, visit);
        return;
    }
    if (item.getTid() == TID_LED_GROUP || item.getTid() == TID_LED_RULE)
        return forEachChannelLimits(item, visit);
    if (item.getReference(RID_SENSOR).getTid() == TID_ALARM) visitLogicChannel(item, visit);
}

void forEachComparisonOfSetup(const SetupItemAdaptor& contents, const ComparisonVisitor& visit) {
    for (const uint16_t tid : {TID_OUTPUT, TID_LED_GROUP, TID_SCREEN_PAGES})
        for (const SetupItemAdaptor item : contents.childRange(tid)) forEachComparison(item, visit);
}

// Looks at the readers of the raw number if there is one, otherwise at those of the channel. One
// that does anything but compare is enough for true.
bool isReadOtherwise(const SetupItem& channel) {
    const RCPtr<SetupItem> companion = getXref(channel, RID_RAW_COMPANION);
    return (companion ? *companion : channel).hasReferrer([](SetupItem& reference) {
        const RCPtr<SetupItem> reader = reference.getParent();
        bool isCompared = reader->getTid() == TID_XREF || reader->getTid() == TID_CONDITION ||
                          reader->getParent()->getTid() == TID_CONDITION;
        const auto note = [&](const ChannelLimits& comparison) {
            // An output or a gauge may read the channel in several places, so it is this very
            // reference that has to belong to a comparison.
            isCompared |=
                comparison.reader.findReferenceItem(comparison.reference) == SetupItemAdaptor(&reference);
        };
        if (reader->getTid() == TID_OUTPUT || reader->getTid() == TID_GAUGE)
            forEachComparison(reader.get(), note);
        return !isCompared;
    });
}

void labelExchangedTexts(Setup& setup, const FormerNumbers& channels) {
    // Points into `channels`, which has to stay unchanged until the visit is over.
    std::unordered_map<Velmora5::ItemHandle, const FormerNumbers::value_type*> byNumber;
    for (const auto& entry : channels) {
        const RCPtr<SetupItem> companion = getXref(*entry.first, RID_RAW_COMPANION);
        // Comparisons refer to the raw number and not to the channel with the texts, so that is
        // what they are looked up by.
        byNumber[(companion ? companion : entry.first)->storeItem()] = &entry;
    }
    forEachComparisonOfSetup(setup.getInfoItem().get(), [&](const ChannelLimits& comparison) {
        const auto found = byNumber.find(comparison.channel().storeItem());
        if (found == byNumber.end()) return;
        SetupItemAdaptor reference = comparison.reader.findReferenceItem(comparison.reference);
        // The text by which it was chosen may be that of an earlier database.
        if (hasExchangedText(reference) && comparesWith(comparison, labelledLimit(reference))) return;
        const auto& [channel, former] = *found->second;
        // Reads the present state, so the channels must have their new numbers before this is
        // called.
        const ReceivedNumbers now = numbersOf(channel);
        if (const std::optional<TextLabel> label = findText(comparison, former, &now))
            label->writeTo(reference);
    });
}

void labelCopiedTexts(const RCPtr<SetupItem>& original, const SetupItemAdaptor& copy) {
    std::unordered_map<Velmora5::ItemHandle, TextLabel> labels;
    forEachComparison(original.get(), [&labels](const ChannelLimits& comparison) {
        const SetupItemAdaptor reference = comparison.reader.findReferenceItem(comparison.reference);
        const RCPtr<SetupItem> channel = comparedChannel(comparison);
        // A reference that already has a label is left out, so that the present text doesn't
        // replace the former one.
        if (!channel || hasExchangedText(reference)) return;
        // The comparison leads to the raw number, but numbersOf() has to start from the channel
        // that owns it, where the texts are.
        if (const auto label = findText(comparison, numbersOf(ownerOfCompanion(channel))))
            labels.emplace(reference.storeItem(), *label);
    });
    if (labels.empty()) return;
    // The labels were gathered by the references of the original. Here each of those comes with
    // its counterpart in the copy, which alone is written to.
    forEachCopiedReference(original->storeItem(), copy, [&](const auto& reference, const auto& copied) {
        if (const auto known = labels.find(reference.storeItem()); known != labels.end())
            known->second.writeTo(copied);
    });
}

bool hasExchangedText(const SetupItemAdaptor& reference) {
    return reference.hasValue(textVid);
}

std::optional<ExchangedText> findExchangedText(const ChannelLimits& comparison) {
    const SetupItemAdaptor reference = comparison.reader.findReferenceItem(comparison.reference);
    if (!hasExchangedText(reference)) return std::nullopt;
    const RCPtr<SetupItem> channel = comparedChannel(comparison);
    const double limit = labelledLimit(reference);
    // If the user has chosen another limit since, the label says nothing about it.
    if (!channel || !comparesWith(comparison, limit)) return std::nullopt;
    const ExchangedText exchanged{channelBaseName(*channel), limit, reference.getString(textVid),
                                  textOf(numbersOf(ownerOfCompanion(channel)), limit)};
    // If the limit has its former text again, there is nothing to tell, though the label stays.
    return exchanged.now == exchanged.former ? std::nullopt : std::optional(exchanged);
}

void forgetExchangedText(SetupItemAdaptor reference) {
    // Both go together: hasExchangedText() only looks for the text, and a limit left behind would
    // belong to none.
    for (const uint16_t vid : {limitVid, textVid})
        if (reference.hasValue(vid)) reference.deleteValue(vid);
}
