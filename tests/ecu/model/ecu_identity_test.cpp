/*
 * Checks what an ECU identity derives from its JSON members and when two identities count as the
 * same ECU. Both tests are tables of member lists, which a helper parses into identities. The
 * first compares the derived texts, the second the verdict of identitiesMatch in both directions.
 */
#include "ecu/model/ecu_identity.h"

#include <gtest/gtest.h>

#include "ecu/qin/identity_match.h"

using namespace quorcom;

namespace {

// Adds the braces, so cases list only members, with bare keys and single quotes allowed. A parse
// error is reported but does not end the test, and the identity is returned as it then stands.
EcuIdentity identityOf(const std::string& members) {
    EcuIdentity identity;
    EXPECT_TRUE(identity.parseJsonText("{" + members + "}")) << members;
    return identity;
}

} // namespace

TEST(EcuIdentity, TellsItsNameItsVersionAndItsBuild) {
    // The shown name is trimmed while the version text keeps its blanks: '2 ' shows as "A-2" but
    // stays "2 ". VirtualVersion goes before Version. ModelVersion entries are ordered by n, and a
    // later entry replaces an earlier one of the same n: a is 2 and b is 3, giving "SL-2/3", with
    // incomplete entries left out.
    const struct {
        const char *members, *shown, *version, *build;
        bool isQin;
    } cases[] = {
        {"", "Unknown", "", "", false},
        {"Name:' ABC ',VirtualVersion:'1.0',Version:'2',AccessLevel:Dealer", "ABC-1.0 - Dealer", "1.0", "2",
         true},
        {"Name:A,Version:'2 ',ModelVersion:[{n:b,v:'1'},{n:a,v:'2'},{n:b,v:'3'},{n:c},7]", "A-2 SL-2/3", "2 ",
         "2 ", true},
        {"DisplayName:' Mine ',Name:A,ModuleVersion:' 4',AccessLevel:x,ModelBuildID:b", "Mine-4", " 4", "b",
         true},
        {"DisplayName:' ',Name:A,Version:7,EPK:e,DefinitionType:QIN", "A", "", "e", true},
        {"ProjectName:ECU_vA_vB,Path:'a.QIN',FileSha1:f", "ECU_vA_vB", "vB", "f", false},
        {"ProjectName:M1_fw,ModuleName:M1,XcpStationID:s,DefinitionType:A2L", "s", "fw", "", false},
        {"ProjectName:M,ModuleName:M,Path:'c:\\\\a.qin'", "M", "", "", true},
        {"Version:'',ProjectVersion:p,EPK:e", "e", "", "", false},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.members);
        const EcuIdentity identity = identityOf(each.members);
        EXPECT_EQ(identity.displayNameOrUnknown(), each.shown);
        EXPECT_EQ(identity.versionText(), each.version);
        EXPECT_EQ(identity.buildId(), each.build);
        EXPECT_EQ(identity.isQinDefinition(), each.isQin);
    }
}

TEST(EcuIdentity, MatchesByTheFirstRuleThatDecides) {
    // Neighbouring rows differ in little, to show which rule wins. An equal ModelBuildID outweighs
    // different names, while one present on a single side prevents a match unless LegacyIdentity
    // is true. Equal FileSha1 values outweigh different EPKs.
    const struct {
        const char *left, *right;
        bool match;
    } cases[] = {
        {"Version:a", "Version:a", true},
        {"Name:'A ',Version:a", "Name:A,Version:a", true},
        {"Name:A,Version:a", "Name:A,Version:b", false},
        {"Name:A,Version:a,ModelBuildID:x", "Name:A,Version:a", false},
        {"Name:A,Version:a,ModelBuildID:x", "Name:A,Version:a,LegacyIdentity:true", true},
        {"Name:A,Version:a,ModelBuildID:x", "Name:A,Version:a,LegacyIdentity:false", false},
        {"Name:A,Version:a,ModelBuildID:x", "Name:B,Version:b,ModelBuildID:x", true},
        {"Version:a", "Any:1", false},
        {"EPK:a", "ForceMatch:false,EPK:b", true},
        {"FileSha1:f,EPK:a", "FileSha1:f,EPK:b", true},
        {"FileSha1:''", "FileSha1:''", false},
        {"EPK:a,FileName:f", "EPK:b,FileName:f", false},
        {"IsXcpIPDetectStandard:1,XcpStationID:s,ECU:a", "IsXcpIPDetectStandard:1,XcpStationID:s,ECU:b",
         true},
        {"IsXcpIPDetectStandard:1,EPK:e", "IsXcpIPDetectExtended:1,EPK:e", false},
        {"IsXcpIPDetectStandard:1,XcpStationID:s", "IsXcpIPDetectExtended:1,XcpStationID:s,URL:u", true},
        {"IsXcpIPDetectExtended:1,XcpStationID:s", "IsXcpIPDetectExtended:1,XcpStationID:s,URL:u", false},
        {"IsXcpIPDetectExtended:1,POD:p", "IsXcpIPDetectExtended:1,POD:p", true},
        {"IsXcpConnect:1,FileName:e", "EPK:e", true},
        {"FileName:e", "EPK:e", false},
        {"IsXcpConnect:1,XcpStationID:p,ModuleName:a", "ProjectName:p,ModuleName:b", true},
        {"IsXcpConnect:1,EPK:e,ModuleName:a", "EPK:e,ModuleName:b", true},
        {"EPK:e,ModuleName:a", "EPK:e,ModuleName:b", false},
        {"ProjectName:p,ModuleLongID:a", "ProjectName:p", true},
        {"ProjectName:p,FileName:f", "FileName:f", true},
    };
    for (const auto& each : cases) {
        EXPECT_EQ(identitiesMatch(identityOf(each.left), identityOf(each.right)), each.match)
            << each.left << " | " << each.right;
        // The verdict must not depend on which identity comes first, so each row also runs with
        // its sides swapped.
        EXPECT_EQ(identitiesMatch(identityOf(each.right), identityOf(each.left)), each.match)
            << each.right << " | " << each.left;
    }
}
