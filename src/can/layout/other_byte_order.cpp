/*
 * Works out the start bit that keeps a signal in its bytes when the byte order changes, and words
 * the remarks that tell the user about such a change. Signals that are noted one after another in
 * the same step gather in static lists, so that each further call emits a new remark about all of
 * them together. A posted message empties the lists again.
 */
#include "can/layout/other_byte_order.h"

#include <algorithm>

#include "framework/base/message_delegate_server.h"
#include "framework/base/string_list.h"
#include "framework/base/translate.h"
#include "widgets/windows/unread_text.h"

using quor::CanBitField;
using quor::String;
using quor::translate;

namespace {

// Gives the outer bytes in ascending order, as the most significant bit can lie before or after
// the start bit, depending on the byte order.
std::pair<int, int> bytesOf(const CanBitField& field) {
    return std::minmax({field.offset >> 3, field.mostSignificantBit() >> 3});
}

// Five names give the first three " and 2 more".
String listOf(const quor::StringList& names) {
    constexpr size_t most = 3;
    const size_t shown = std::min(names.size(), most);
    const String list = quor::join({names.begin(), names.begin() + ptrdiff_t(shown)}, ", ");
    return names.size() > shown ? list + translate(" and %0 more").arg(names.size() - shown) : list;
}

/// The signals that one step has moved into other bytes.
struct MovedSignals {
    int step = -1;
    quor::StringList outside; ///< their frames have no such bits
    quor::StringList elsewhere;

    String text() const {
        String told;
        if (!outside.empty()) told += translate("Out of their frames now: %0. ").arg(listOf(outside));
        if (!elsewhere.empty()) told += translate("Read from other bytes now: %0. ").arg(listOf(elsewhere));
        return told + translate("Each still has its Start Bit.");
    }
} moved;

/// The signals whose start bits one step has moved.
struct FollowingSignals {
    int step = -1;
    quor::StringList startBits;
} following;

} // namespace

CanBitField withByteOrder(CanBitField field, quor::CanEndian order) {
    // This has to come before the new byte order is set, as the place of the most significant bit
    // depends on it. The shift rounds down: bit -1 gives byte -1, where a division would give 0
    // and hide that the field begins before the frame.
    const int farByte = field.mostSignificantBit() >> 3;
    // A start bit 4 with the most significant bit in byte 2 becomes 8 * 2 + 4 = 20. For a field
    // without bits, only the byte order changes.
    if (field.endian != order && field.length > 0 && farByte >= 0)
        field.offset = 8 * farByte + field.offset % 8;
    field.endian = order;
    return field;
}

void noteMovedStartBit(int step, const String& signal, int former, int present) {
    if (former == present) return;
    if (following.step != step) following = {.step = step};
    // The reset has to wait until the other signals of this step are noted; if it ran at once, the
    // list could never grow beyond one.
    quor::MessageDelegateServer::instance().post([] { following = {}; });
    following.startBits.push_back(quor::toString(present) + " (" + signal + ")");
    if (following.startBits.size() > 1)
        return qwx::fieldRemarked().emit(
            translate("In the other byte order, the same bytes have other Start Bits: %0.")
                .arg(listOf(following.startBits)));
    qwx::fieldRemarked().emit(
        translate("In the other byte order, the same bytes have the Start Bit %1, not %0.")
            .arg(former)
            .arg(present));
}

void noteOtherBytes(int step, const String& signal, const CanBitField& former, const CanBitField& present,
                    int frameBytes) {
    const auto [first, last] = bytesOf(former);
    if (bytesOf(present) == std::pair(first, last)) return;
    if (moved.step != step) moved = {.step = step};
    // After an undo, or in another setup, the next step begins at the same place.
    quor::MessageDelegateServer::instance().post([] { moved = {}; });
    const bool fits = present.fitsIn(frameBytes);
    (fits ? moved.elsewhere : moved.outside).push_back(signal);
    // From the second signal on, the remark names both groups, so it also repeats what was told
    // about the first one.
    if (moved.elsewhere.size() + moved.outside.size() > 1) return qwx::fieldRemarked().emit(moved.text());
    const String text = fits ? translate(
                                   "%0 still has the Start Bit %1, and so is read from other bytes now. In "
                                   "this byte order, bytes %2 to %3 have the Start Bit %4.")
                             : translate(
                                   "%0 still has the Start Bit %1, and so reaches out of its frame now. In "
                                   "this byte order, bytes %2 to %3 have the Start Bit %4.");
    // The last number is the start bit with which the signal would keep its former bytes. For
    // bytes 0 to 2 and a former start bit 4, it is 20.
    qwx::fieldRemarked().emit(String(text)
                                  .arg(signal)
                                  .arg(present.offset)
                                  .arg(first)
                                  .arg(last)
                                  .arg(withByteOrder(former, present.endian).offset));
}
