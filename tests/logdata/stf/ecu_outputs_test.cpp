#include "logdata/stf/ecu_outputs.h"

#include "ecu/calibration/test_calibration.h"
#include "framework/services/ciphers.h"
#include "framework/services/compression.h"
#include "logdata/stf/log_keys.h"
#include "logdata/stf/log_store.h"

using namespace qtr;
using namespace quorcom;
using Velmora5::FileReading;

namespace {

class EcuOutputs : public testing::Test, protected TestCalibration {
  protected:
    EcuOutputs() {
        SetupItemAdaptor ecu = store.log.appendItem(TID_ECU_NAME);
        ecu.setUtf8(VID_LONG_VARSTR, R"({"Name": "TESTECU", "Version": "1.20"})");
        file.definitionProvider = [this](const EcuIdentity& identity) {
            EXPECT_EQ(identity.name(), "TESTECU");
            return qin;
        };
    }
    void addParameter(const char* name, const DataRef& bytes) {
        qin->add<Parameter>(name).setStorage({.dataRef = bytes});
    }
    std::vector<std::string> outputs() const {
        std::vector<std::string> names;
        for (const auto& output : file.outputs)
            names.push_back(output->info->name.toUtf8() + (output->info->isVisible ? "" : " (hidden)"));
        return names;
    }

    LogStore store{EQUIP_ECU_LOGGER};
    stf::File file;
};

} // namespace

TEST_F(EcuOutputs, ShowWhatLiesInTheLoggedMemory) {
    addParameter("A", {0x1000, 4});
    addParameter("B", {0x2000, 2});
    addParameter("C", {0x345679, 1});
    const SetupItemAdaptor source = store.addSource("Memory");
    SetupItemAdaptor gain = LogStore::add(store.log, TID_SCALAR, "Gain");
    for (const char* const name :
         {"Param_0x0D1000", "Param_0x12345678", "Param_0x00003456", "Param_0x10", "Param_0xwhat", "Speed"})
        store.addOutput(name, source).createReference(RID_SENSOR, VID_NAME, gain);
    store.addSamples("Memory", std::vector<uint8_t>(20));
    store.openIn(file);
    EXPECT_THAT(outputs(),
                testing::ElementsAre("Param_0x0D1000 (hidden)", "Param_0x12345678 (hidden)",
                                     "Param_0x00003456", "Param_0x10", "Param_0xwhat", "Speed", "A", "C"));
    const stf::Output& found = *file.findOutput(quor::String("A"));
    EXPECT_EQ(found.info->sensor()->name, "A Generated Scalar");
    EXPECT_EQ(found.upstream()->info->name, "Param_0x0D1000");
    EXPECT_EQ(found.info->sampleCount, 10);
    EXPECT_FALSE(found.item(file.session())) << "a save would rename the logged memory";
    EXPECT_TRUE(file.outputs[0]->keepsStoredSensor && !file.outputs[0]->info->sensor());
}

TEST_F(EcuOutputs, ComeWithTheCalibrationOfTheLog) {
    addRegion("Data", {0x100, 16});
    start();
    put(0x104, {42});
    std::string bytes = quor::deflateToBuffer(saved());
    bytes.resize((bytes.size() + 7) / 8 * 8);
    const std::string key = stf::LogKeys().calibrationKey;
    const quor::Blowfish cipher(std::span<const uint8_t, quor::Blowfish::keySize>(
        reinterpret_cast<const uint8_t*>(key.data()), key.size()));
    cipher.encryptBuffer({reinterpret_cast<uint8_t*>(bytes.data()), bytes.size()});
    SetupItemAdaptor region = store.root.appendItem(TID_REGION);
    region.insertData(bytes);

    store.openIn(file, FileReading::Whole);
    ASSERT_TRUE(file.calibration);
    EXPECT_EQ(file.calibration->readRaw({0x104, 1}).value.bytes, 42);
    region.insertData(bytes.substr(8));
    store.openIn(file, FileReading::Whole);
    EXPECT_FALSE(file.calibration) << "a damaged one leaves the log readable";
}
