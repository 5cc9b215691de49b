#include "can/layout/other_byte_order.h"

#include <algorithm>

#include "framework/base/translate.h"
#include "widgets/windows/unread_text.h"

using quor::CanBitField;
using quor::String;
using quor::translate;

namespace {

String bytesText(const CanBitField& field) {
    const auto [first, last] = std::minmax(field.offset >> 3, field.mostSignificantBit() >> 3);
    return first == last ? translate("byte %0").arg(first) : translate("bytes %0 to %1").arg(first).arg(last);
}

} // namespace

CanBitField withByteOrder(CanBitField field, quor::CanEndian order) {
    const int farByte = field.mostSignificantBit() >> 3;
    if (field.endian != order && field.length > 0 && farByte >= 0)
        field.offset = 8 * farByte + field.offset % 8;
    field.endian = order;
    return field;
}

void noteMovedStartBit(int former, int present) {
    if (former == present) return;
    qwx::fieldRemarked().emit(
        translate("In the other byte order, the same bytes have the Start Bit %1, not %0.")
            .arg(former)
            .arg(present));
}

void noteOtherBytes(const String& signal, const CanBitField& former, const CanBitField& present) {
    const String before = bytesText(former), now = bytesText(present);
    if (before == now) return;
    qwx::fieldRemarked().emit(
        translate("The Start Bit of %0 is still %1: it is read from %2 now, not from %3.")
            .arg(signal)
            .arg(present.offset)
            .arg(now)
            .arg(before));
}
