/*
 * Checks the description of a log channel: its settings in XML, their digest, its units, its links
 * to source and derived infos, and the conversion of raw samples. Small helpers build infos linked
 * in both directions, give them a linear scaling and pass settings through an XML archive. The
 * link tests build chains such as root, child, grandchild and then look at one end after changing
 * the other. The last test covers the script text made from an adjustment.
 */
#include "logdata/channels/log_channel_info.h"

#include <fstream>

#include <gtest/gtest.h>

#include "framework/serial/xml/archive_xml_doc.h"
#include "logdata/channels/adjustment_script.h"
#include "logdata/channels/log_channel_base.h"
#include "logdata/channels/log_channel_info_model.h"
#include "logdata/channels/math_library.h"
#include "logdata/channels/sample_block.h"
#include "support/damaged_input.h"
#include "support/temporary_folder.h"

using namespace qtr;
using Info = std::shared_ptr<LogChannelInfo>;

namespace {

// Sets both directions of the link: the source lists the new info in derived, and the info points
// back through attachSource. Cloning and setSampleCount reach descendants through derived, so a
// test that skips this helper gets a one-way link.
Info newInfo(const Info& source = {}) {
    const Info info = std::make_shared<LogChannelInfo>();
    if (source) source->derived.push_back(info);
    info->attachSource(source);
    return info;
}

void scaleBy(LogChannelInfo& info, double gain, double offset) {
    const quor::RCPtr sensor = new LogSensorInfo;
    sensor->scaling = quorcom::RationalFunction::linear(gain, offset);
    info.setSensor(sensor);
}

// Takes the fields by value because serializeElement works on a modifiable object, the same call
// being used for storing and loading.
std::string xmlOf(LogChannelFields fields) {
    quor::ArchiveXmlDoc archive(quor::ArchiveMode::Store);
    archive.serializeElement("channel", fields);
    return archive.toStdString();
}

// Whatever the XML leaves out keeps the default of a fresh LogChannelFields.
LogChannelFields fieldsOf(const std::string& xml) {
    quor::ArchiveXmlDoc archive(quor::ArchiveMode::Load);
    archive.parseBytes(xml);
    LogChannelFields fields;
    archive.serializeElement("channel", fields);
    return fields;
}

// Makes setInfo callable from a test, which can then replace a channel's info as a real change
// would.
struct EditableChannel : LogChannelBase {
    using LogChannelBase::LogChannelBase;
    using LogChannelBase::setInfo;
};

} // namespace

TEST(LogChannelInfos, KeepTheirSettingsInXml) {
    LogChannelFields fields{.canspec = "\"a\"",
                            .comment = "Öl & Luft",
                            .script = "'a' < 2",
                            .isResampled = true,
                            .resampleMs = 0.1,
                            .autoRange = false,
                            .maximum = 7.5};
    EXPECT_EQ(xmlOf(fields).find("<adjustment"), std::string::npos);
    fields.isAdjustment = true;
    // The offset is an int16_t and the threshold a double on purpose: their numeric types must
    // survive too, through the offset_t and declick_thold_t attributes expected below.
    fields.adjustment = {"Oil", FilterKind::Gaussian, DeclickKind::Declick, int16_t(-3), 1, 2, 3, 1e-12, 4};
    const std::string xml = xmlOf(fields);
    // Each search starts at the previous hit, so the loop checks the order of the names as well as
    // their presence. The leading spaces keep a name from matching the tail of a longer one.
    size_t place = 0;
    for (const char* name : {" enabled=",
                             " auto_range=",
                             " minimum=",
                             " maximum=",
                             " resample=",
                             " resample_ms=",
                             " cache_time=",
                             " canspec=",
                             " is_adjustment=",
                             "<script>",
                             "<comment>",
                             "<adjustment",
                             " base=",
                             " filter=\"Guassian\"",
                             " declick=\"Declick\"",
                             " offset_t=\"130\"",
                             " filter_hz1=",
                             " filter_hz2=",
                             " filter_taps=",
                             " declick_thold_t=\"72\"",
                             " declick_max_width="}) {
        place = xml.find(name, place);
        ASSERT_NE(place, std::string::npos) << name << xml;
    }
    const TemporaryFolder folder;
    // The stream is a temporary, so the file is flushed and closed at the end of this statement,
    // before xmllint reads it.
    std::ofstream(folder.path / "a.xml") << xml;
    // Needs xmllint on the path, since a command that cannot be started also gives a non-zero
    // result.
    EXPECT_EQ(std::system(("xmllint --noout " + (folder.path / "a.xml").string()).c_str()), 0);
    EXPECT_EQ(xmlOf(fieldsOf(xml)), xml);
    EXPECT_EQ(fieldsOf(xml).adjustment, fields.adjustment);
    EXPECT_TRUE(survivesDamage(xml, fieldsOf, 200));

    // Loading repairs what it can: reversed limits 5 and 1 become 1 and 5, a missing auto_range
    // means true, and the unknown filter falls back to the default. An offset without its type
    // attribute is read as the double 2.5.
    const LogChannelFields sparse = fieldsOf(
        R"(<channel minimum="5" maximum="1" is_adjustment="true"><adjustment filter="?" offset="2.5"/></channel>)");
    EXPECT_EQ(std::tuple(sparse.minimum, sparse.maximum, sparse.autoRange), std::tuple(1, 5, true));
    EXPECT_EQ(sparse.adjustment, Adjustment{.offset = 2.5});
}

TEST(LogChannelInfos, HaveADigestOfNameAndSettings) {
    const LogChannelFields first{.name = "RPM/Speed"};
    LogChannelFields other = first;
    // Limits are found from the data and are no setting, so they must not alter the digest.
    other.limits.mean = 5;
    EXPECT_EQ(other.settingsDigest(), first.settingsDigest());
    // The names differ in the separator alone, which is enough for another digest.
    other.name = "RPM:Speed";
    EXPECT_NE(other.settingsDigest(), first.settingsDigest());
    // Starts again from first, so that cacheTime is the sole difference.
    other = first;
    ++other.cacheTime;
    EXPECT_NE(other.settingsDigest(), first.settingsDigest());
}

// The setters return whether anything changed, which is why repeating a call gives false.
TEST(LogChannelInfos, PreferTheirDisplayUnits) {
    LogChannelFields fields;
    const quor::units::UnitID kilopascal{"kPa", "pressure"}, bar{"bar", "pressure"};
    EXPECT_TRUE(fields.setSourceUnits(kilopascal));
    EXPECT_FALSE(fields.setSourceUnits(kilopascal));
    EXPECT_TRUE(fields.setDisplayUnits(bar));
    EXPECT_FALSE(fields.setDisplayUnits(bar));
    EXPECT_EQ(fields.units(), bar);
    // Bar is a unit of pressure and no longer applies once the source is unitless, so units() does
    // not go on returning it.
    EXPECT_TRUE(fields.setSourceUnits({"", "unitless"}));
    EXPECT_TRUE(fields.units().isEmpty());
}

TEST(LogChannelInfos, AreClonedWithOrWithoutWhatHangsOnThem) {
    const Info root = newInfo(), child = newInfo(root), grandchild = newInfo(child);
    scaleBy(*root, 2, 0);
    root->name = "Root";
    root->place.bookmark = 4;
    EXPECT_FALSE(root->cloneBare()->sensor());
    EXPECT_TRUE(root->cloneWithSensor()->derived.empty());
    EXPECT_EQ(root->copyForChange()->place.bookmark, 4);

    MathLibrary library, copy;
    EXPECT_TRUE(library.addChannel(root));
    EXPECT_FALSE(library.addChannel(root));
    // A deep copy keeps the guid but resets the bookmark to -1, and gives the clone a sensor of
    // its own. Its descendants are cloned as well and lead up to the clone, not to the original
    // root.
    copy.copyDeep(library);
    const Info clone = copy.channels.at(0);
    EXPECT_EQ(std::tuple(clone->guid, clone->place.bookmark), std::tuple(root->guid, -1));
    EXPECT_NE(clone->sensor(), root->sensor());
    EXPECT_EQ(clone->derived.at(0)->derived.at(0)->rootSource(), clone);
    // The count travels down to the cloned grandchild, while the original grandchild stays at 0
    // because the two trees share no infos.
    clone->setSampleCount(7);
    EXPECT_EQ(clone->derived[0]->derived[0]->sampleCount, 7u);
    EXPECT_EQ(grandchild->sampleCount, 0u);

    LogChannelInfoModel model;
    model.append(clone);
    EXPECT_EQ(model.getText(model.index(0, 0)), "Root");
}

TEST(LogChannelInfos, RefuseSourcesThatLeadBack) {
    const Info root = newInfo(), child = newInfo(root), unlisted = newInfo(), other = newInfo();
    // Not entered in child's derived list here, so the loop shows by walking up the sources:
    // unlisted, child, root.
    unlisted->attachSource(child);
    for (const Info& looping : {root, child, unlisted}) {
        // Attaching and replacing must both refuse the loop silently, leaving root without a
        // source.
        root->attachSource(looping);
        root->replaceSource(looping);
        EXPECT_FALSE(root->source());
    }
    // An info that already has a source keeps it, and the newcomer becomes an extra source. Only
    // replaceSource below exchanges the main one, which unlisted then sees through child.
    child->attachSource(other);
    EXPECT_EQ(child->source(), root);
    EXPECT_EQ(child->extraSources().size(), 1u);
    child->replaceSource(other);
    EXPECT_EQ(unlisted->rootSource(), other);
}

TEST(LogChannelInfos, FollowTheChannelOfTheirSource) {
    Info root = newInfo();
    const Info child = newInfo(root);
    // The channel must carry the very info that is the child's source; a channel with an unrelated
    // info is rejected.
    EXPECT_THROW(child->fixupSource(EditableChannel(newInfo())), quor::Exception);
    {
        EditableChannel channel(root);
        child->fixupSource(channel);
        const Info edited = root->copyForChange();
        edited->hasOwnData = true;
        edited->ownRate = {LogRateKind::Variable};
        edited->input.type = 4;
        channel.setInfo(edited);
        // With the test's own handle to the old info gone, the answers below have to come from the
        // info now set in the channel.
        root.reset();
        EXPECT_TRUE(child->isVariableRate());
        EXPECT_FALSE(child->isConstant());
        EXPECT_EQ(child->rateOwner(), edited);
        EXPECT_TRUE(child->isAnalogue(3) && !child->isAnalogue(21) && !child->isAnalogue(28));
        // A child can be bound once; a second call throws even for the same channel.
        EXPECT_THROW(child->fixupSource(channel), quor::Exception);
    }
    // The channel and the edited info ended with the block. The child is left without a source and
    // then counts as constant.
    EXPECT_FALSE(child->source());
    EXPECT_TRUE(child->isConstant());
}

TEST(LogChannelInfos, ConvertFromTheRootOn) {
    const Info input = newInfo(), pressure = newInfo(input), corrected = newInfo(pressure);
    input->isRaw = true;
    input->layout.bitmask = 0x0FF0;
    scaleBy(*pressure, 2, 0);
    scaleBy(*corrected, 1, 5);
    // The bytes are little-endian, giving 0xF0A7. The mask 0x0FF0 leaves 0x00A0, which shifted
    // down by four bits is 10.
    SampleBlock block{corrected->rawSampleLayout(), {0xA7, 0xF0}, {{}}};
    // Scalings run from the root to the leaf: 10 * 2 = 20, then 20 + 5 = 25. The opposite order
    // would give (10 + 5) * 2 = 30.
    corrected->convertBlock(block);
    EXPECT_EQ(block.cells[0].toDouble(), 25);
    EXPECT_EQ(corrected->rawValueOf(block.fetch(0)).toInt64(), 10);
    // The inverse undoes the leaf first: (25 - 5) / 2 = 10.
    EXPECT_EQ(corrected->rawFromValue(25.0).toDouble(), 10);
}

TEST(LogChannelInfos, WriteAdjustmentsAsScripts) {
    using enum FilterKind;
    // Declicking is nested inside the filter, and the offset is added last. An unknown filter kind
    // is skipped, an apostrophe in the base is escaped, and without a base the script is empty.
    // Unset values appear as defaults such as 10, 100 and 51, whereas explicit zero taps are left
    // out of the low-pass call.
    const std::pair<Adjustment, const char*> cases[] = {
        {{.base = "Speed", .offset = 1.5}, "'Speed' + 1.5"},
        {{.base = "Driver's", .filter = FilterKind(7), .offset = -3}, "'Driver\\'s' + -3"},
        {{"Speed", Lowpass, DeclickKind::Declick, {}, 5, 0, 0, 10.0, 3},
         "filter_lp(declick('Speed',10,3),5)"},
        {{"P", Bandstop, {}, {}, 49.5, 50.5, 101}, "filter_bs('P',49.5,50.5,101)"},
        {{"P", Bandpass}, "filter_bp('P',10,100,51)"},
        {{"P", Highpass}, "filter_hp('P',10,51)"},
        {{"P", Average}, "filter_avg('P',51)"},
        {{.base = "P", .filter = Gaussian, .declick = DeclickKind::Declick, .declickThreshold = 1e-12},
         "filter_gaussian(declick('P',1e-12,2),51)"},
        {{.filter = Average}, ""}};
    for (const auto& [adjustment, script] : cases) EXPECT_EQ(scriptOfAdjustment(adjustment), script);
}
