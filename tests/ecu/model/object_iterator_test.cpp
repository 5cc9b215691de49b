/*
 * Checks that a copied definition yields its own objects in a fixed order. The test fills one
 * definition, copies it, and walks the copy, comparing names and the definition that each item
 * points to.
 */
#include "ecu/model/object_iterator.h"

#include <gtest/gtest.h>

#include "ecu/model/data_stream.h"
#include "ecu/model/log_map.h"
#include "ecu/model/map.h"
#include "ecu/model/option.h"
#include "ecu/model/qin.h"
#include "ecu/model/region.h"

using namespace quorcom;

TEST(ObjectIterators, VisitAllThatACopyOwns) {
    Qin original;
    original.add<LogMap>("Log");
    original.add<Map>("Map");
    original.add<Region>("Region");
    original.add<Option>("Option");
    original.addDataStream().setSampleCount(2);
    for (int index = 0; index < 6; ++index) original.fixedStrings[index].setName(quor::toString(index));
    original.logBuffer.setDataRef({0x40, 2});

    const Qin qin(original);
    const auto namesOf = [&](const ObjectIterator<const Qin>& walk) {
        quor::StringList names;
        for (const QinItem* const item : walk) {
            EXPECT_EQ(item->definition(), &qin);
            names.push_back(item->name());
        }
        return quor::join(names, ",");
    };
    EXPECT_EQ(namesOf(qin.objects()),
              "PCTL,PACK,STAT1,SCMD1,SCMD2,,,0,1,2,3,Security0,Security1,Security2,Security3,"
              "Security4,Security5,Option,Map,Data Stream,Log,Log,4,5");
    // The walk keeps its own order, whatever the order of the kinds asked for.
    EXPECT_EQ(namesOf(ObjectIterator(qin, {ItemKind::LogMapTarget, ItemKind::Map})), "Map,Log");
    // The buffer covers 0x40 and 0x41, so its second byte must lead to the copy's buffer.
    EXPECT_EQ(qin.objectsAt({0x41}).at(0), &qin.logBuffer);
    EXPECT_EQ(qin.dataStream()->axis().definition(), &qin);
}
