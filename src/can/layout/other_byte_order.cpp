#include "can/layout/other_byte_order.h"

quor::CanBitField withByteOrder(quor::CanBitField field, quor::CanEndian order) {
    const int farByte = field.mostSignificantBit() >> 3;
    if (field.endian != order && field.length > 0 && farByte >= 0)
        field.offset = 8 * farByte + field.offset % 8;
    field.endian = order;
    return field;
}
