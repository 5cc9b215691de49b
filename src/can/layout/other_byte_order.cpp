#include "can/layout/other_byte_order.h"

#include <algorithm>

#include "framework/base/translate.h"
#include "widgets/windows/unread_text.h"

using quor::CanBitField;
using quor::String;
using quor::translate;

namespace {

std::pair<int, int> bytesOf(const CanBitField& field) {
    return std::minmax({field.offset >> 3, field.mostSignificantBit() >> 3});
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
    const auto [first, last] = bytesOf(former);
    if (bytesOf(present) == std::pair(first, last)) return;
    qwx::fieldRemarked().emit(
        translate("%0 still has the Start Bit %1, and so is read from other bytes now. In "
                  "this byte order, bytes %2 to %3 have the Start Bit %4.")
            .arg(signal)
            .arg(present.offset)
            .arg(first)
            .arg(last)
            .arg(withByteOrder(former, present.endian).offset));
}
