#pragma once

#include <fstream>

#include "logdata/python_output.h"

namespace qtr {

/// A log written by Python. It has 5000 records, 2 ms apart. Its channels are "Speed [ km/h ]" (half the
/// record's number), "Gear" (the number's last digit), and the two halves of a clock. The low half overflows
/// on the way.
struct ITLogFile {
    const TemporaryFolder folder;
    const std::string path = folder.path / "stint.itlog";

    explicit ITLogFile(bool isBigEndian) { writeByPython(isBigEndian ? ">" : "<"); }

    void writeByPython(const std::string& order) const {
        pythonOutput(
            "import struct\n"
            "order = '" +
            order + "'\n" +
            "names = ['Speed [ km/h ]', 'TimeHigh [ticks]', 'Gear', 'TimeLow [ticks]']\n"
            "log = b'EL-L' if order == '>' else b'L-LE'\n"
            "log += struct.pack(order + 'IHH', 516, len(names), 0xABCD)\n"
            "for name in names: log += struct.pack('B', len(name)) + name.encode()\n"
            "log += b'\\x03xyz'\n"
            "for record in range(5000):\n"
            "    stamp = (0x1D7A5B1 << 32) + 0xFF000000 + 20000 * record\n"
            "    log += struct.pack(order + 'fIfI', record / 2, stamp >> 32, record % 10, stamp & "
            "0xFFFFFFFF)\n"
            "open('" +
            path + "', 'wb').write(log + b'end')\n");
    }
};

} // namespace qtr
