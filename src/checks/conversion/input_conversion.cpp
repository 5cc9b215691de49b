/*
 * Carries over the settings of inputs that both displays have, and separates the user's readers
 * from those that measure something else on the target. Old names are brought up to date first,
 * because source and target inputs are matched by name. An input with the same meaning has its
 * settings copied. For one with another meaning, the references of the user's readers get a name
 * that points to the source's display, and the affected channels are reported as lost.
 */
#include "checks/conversion/input_conversion.h"

#include <algorithm>

#include "checks/conversion/conversion_context.h"
#include "checks/conversion/output_conversion.h"
#include "framework/base/translate.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/displaytypes/inputs_elsewhere.h"
#include "setup/store/ids.h"

using quor::String;
using Item = SetupItemAdaptor;

namespace {

/// True if a channel, gauge or rule of the user reads the value, possibly through filters and conversions.
bool belongsToUser(const ConversionContext& context, const Item& reader) {
    // A filter or conversion has no owner of its own, so its readers are followed recursively.
    // Without any readers it doesn't belong to the user.
    if (reader.hasValue(VID_NJ_MOD_TYPE))
        return std::ranges::any_of(findUsersInStore(reader),
                                   [&](const Item& next) { return belongsToUser(context, next); });
    return reader.getTid() != TID_XREF && reader.getValueOr<uint16_t>(VID_GAUGE, 0) != GAUGE_HIDDEN &&
           !belongsToDisplay(context, reader);
}

/// Makes the user's readers wait for a channel that names the source's display. Otherwise they would take
/// what the target measures. True if there were any.
bool detachReaders(const ConversionContext& context, const Item& read) {
    const String name = nameElsewhere(context.sourceType, read.getString(VID_NAME));
    bool isRead = false;
    for (Item& reference : findReferencesInStore(read)) {
        // References from the display's own items keep their name and so stay with the target's
        // input.
        if (!belongsToUser(context, reference.getParent())) continue;
        reference.setString(VID_NAME, name);
        isRead = true;
    }
    return isRead;
}

/// Renames the inputs of an older setup, such as "A3 Raw", as new setups name them: "A03 Raw".
void giveUsualNames(const ConversionContext& context) {
    for (const uint16_t tid : {TID_A2D, TID_OUTPUT})
        for (const Item input : context.source.childRange(tid)) {
            const std::string name = input.getUtf8String(VID_NAME);
            // The space at position 2 means a single digit: "A3 Raw" becomes "A0" + "3 Raw". "A10
            // Raw" has its space at position 3 and is left alone.
            if (!name.starts_with('A') || name.find(' ') != 2) continue;
            const std::string usual = "A0" + name.substr(1);
            // The new name must exist in a usual setup and still be free in the source, otherwise
            // two inputs would share it.
            if (context.usual.findChild(tid, usual) && !context.source.findChild(tid, usual))
                renameInStore(input, usual);
        }
}

// The user counts as logging an input if its stored rate differs from the one in the usual setup.
// A default rate is no loss.
bool isLoggedByUser(const ConversionContext& context, const Item& input) {
    const Item usual = context.usual.findChild(input.getTid(), input.getUtf8String(VID_NAME));
    return context.targetType.hasLogging && input.hasValue(VID_ABS_RATE) &&
           input.getBytes(VID_ABS_RATE) != usual.getBytes(VID_ABS_RATE);
}

} // namespace

bool measuresSomethingElse(const ConversionContext& context, const Item& item) {
    // A channel is judged by the input that it reads, an input by itself.
    const auto inputOf = [](const Item& one) {
        return one.getTid() == TID_OUTPUT ? one.getReference(RID_INPUT) : one;
    };
    const Item input = inputOf(item);
    const Item own = inputOf(context.target.findChild(item.getTid(), item.getUtf8String(VID_NAME)));
    // Both sides have to be analogue inputs. If the target has no item of this name, there is
    // nothing to confuse and the result is false.
    return input.getTid() == TID_A2D && own.getTid() == TID_A2D &&
           !isSameInput(context.sourceType, context.targetType, input.getValueOr<uint16_t>(VID_IDNUM, 0));
}

void convertOwnInputs(const ConversionContext& context) {
    // This has to come first: with its old name "A3 Raw", an input wouldn't be found in the target
    // below.
    giveUsualNames(context);
    leaveOtherInputs(context.source, context.sourceType, context.targetType);
    quor::StringList lost;
    for (const uint16_t tid : {TID_A2D, TID_SPEED_SSR, TID_UBLOX_GPS_SOURCE}) {
        for (const Item input : context.source.childRange(tid)) {
            const Item own = context.target.findChild(tid, input.getUtf8String(VID_NAME));
            if (own && !measuresSomethingElse(context, input)) {
                context.copySettings(input, own);
                continue;
            }
            if (!own) continue;
            // The readers are detached in any case; the log rate is checked just if there were
            // none. An input that is merely logged still counts as used.
            bool isUsed = detachReaders(context, input) || isLoggedByUser(context, input);
            for (const Item& channel : findUsersInStore(input)) {
                if (channel.getTid() != TID_OUTPUT || !measuresSomethingElse(context, channel)) continue;
                // The compound assignment evaluates the call even if isUsed is already true. With
                // a short-circuiting || the readers of this channel could stay attached.
                isUsed |= detachReaders(context, channel);
                if (isUsed) lost.push_back(nameForUsers(channel));
            }
        }
    }
    if (!lost.empty())
        context.reportLostWork(
            quor::translate(
                "Inputs can't be converted, as they measure something else on the target display: %0")
                .arg(listOfNames(lost)));
}
