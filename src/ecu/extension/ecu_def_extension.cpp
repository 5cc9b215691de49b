/*
 * Collects extension texts into one set of records, links them and looks up pins. Each read adds
 * to the results of earlier ones and ends in finishReading(), so the links and the function list
 * also cover records from earlier texts. attachToDefinition() and the pin lookups use the
 * accumulated records.
 */
#include "ecu/extension/ecu_def_extension.h"

#include "ecu/extension/extension_reader.h"
#include "ecu/model/com_type.h"
#include "ecu/model/qin.h"

namespace quorcom {

EcuDefExtension::EcuDefExtension(Qin* definition) : extended(definition) {}

EcuDefExtension::~EcuDefExtension() = default;

Qin* EcuDefExtension::definition() const {
    return extended.get();
}

bool EcuDefExtension::readBuffer(std::string_view text, const String& name) {
    edx::readExtensionText(*this, text, name);
    finishReading();
    return messages.isOk();
}

bool EcuDefExtension::readFile(const String& path) {
    edx::readExtensionFile(*this, path);
    finishReading();
    return messages.isOk();
}

// Runs after each text, even one with errors, and goes through all pins again because a text can
// add or change any of them. The links to the parents are weak, since the parents own their
// children and strong links would form cycles.
void EcuDefExtension::finishReading() {
    for (const auto& connector : connectors) {
        for (const auto& section : connector->sections) {
            section->connector = connector;
            for (const auto& pin : section->pins) {
                pin->section = section;
                syncPinPullup(*pin);
            }
        }
    }
    // Replaces the whole list, so instances from an earlier read don't pile up.
    allFunctions = edx::instantiateTemplates(functions, functionTemplates, messages);
}

// Makes a pin and its analogue input agree on the resistor. The pin's own value wins; without one,
// the pin takes the input's.
void EcuDefExtension::syncPinPullup(edx::Pin& pin) {
    edx::A2D* const input = pin.a2d ? a2ds.find(*pin.a2d) : nullptr;
    if (!input) return;
    if (pin.pullup.isGiven())
        input->pullup = pin.pullup;
    else
        pin.pullup = input->pullup;
}

void EcuDefExtension::attachToDefinition() const {
    if (!extended) return;
    for (QinItem* const item : extended->objects())
        if (auto* const object = item->as<ComType>()) object->resetPinKinds();
    // Entries that name no object of the definition are passed over.
    for (const edx::Extend& extend : extends)
        if (QinItem* const item = extended->findObject(extend.kind, extend.name))
            item->setDescriptionSource(extend.description);
}

const OptionFilter& EcuDefExtension::filterFor(PinKind kind) const {
    // The order has to match the values of PinKind, which serve as the index.
    const OptionFilter* const filters[] = {&switchInputs, &pwmOptions, &outPinOptions, &a2dOptions};
    return *filters[size_t(kind)];
}

const edx::Pin* EcuDefExtension::findPin(const std::function<bool(const edx::Pin&)>& isMeant) const {
    for (const auto& connector : connectors)
        for (const auto& section : connector->sections)
            for (const auto& pin : section->pins)
                if (isMeant(*pin)) return pin.get();
    return nullptr;
}

const edx::Pin* EcuDefExtension::findPinByA2d(int number) const {
    // An unset number equals no integer, so pins without an analogue input don't match.
    return findPin([&](const edx::Pin& pin) { return pin.a2d == number; });
}

const edx::Pin* EcuDefExtension::findPinBySwitch(int number) const {
    return findPin([&](const edx::Pin& pin) { return pin.swt == number || pin.swt2 == number; });
}

const edx::Pin* EcuDefExtension::findPinByPwm(int number) const {
    return findPin([&](const edx::Pin& pin) { return pin.pwm == number; });
}

const edx::Pin* EcuDefExtension::findPinByOutPin(int number) const {
    return findPin([&](const edx::Pin& pin) { return pin.outPin == number; });
}

} // namespace quorcom
