#include "can/layout/other_byte_order.h"

#include "framework/base/translate.h"
#include "widgets/windows/unread_text.h"

namespace {

const SetupItem* typedSignal = nullptr; // which may be gone

} // namespace

quor::CanBitField withByteOrder(quor::CanBitField field, quor::CanEndian order) {
    const int farByte = field.mostSignificantBit() >> 3;
    if (field.endian != order && field.length > 0 && farByte >= 0)
        field.offset = 8 * farByte + field.offset % 8;
    field.endian = order;
    return field;
}

void noteTypedStartBit(const SetupItem* signal) {
    typedSignal = signal;
}

bool isStartBitTyped(const SetupItem* signal) {
    return signal && signal == typedSignal;
}

void leaveTypedStartBit(const SetupItem* present) {
    if (present && present != typedSignal) typedSignal = nullptr;
}

void noteMovedStartBit(int former, int present) {
    if (former == present) return;
    qwx::fieldRemarked().emit(
        quor::translate("In the other byte order, the same bytes have the Start Bit %1, not %0.")
            .arg(former)
            .arg(present));
}
