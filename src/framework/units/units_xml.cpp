/*
 * Moves quantities and their units between a model and an archive. `serialize` handles both
 * directions, but branches into separate functions, because loading also accepts older attribute
 * names and brings references to other units into one form. The two XML functions wrap it in a
 * "units" element. Loading adds to the rows that the model already has.
 */
#include "framework/units/units_xml.h"

#include "framework/base/exception.h"
#include "framework/base/log.h"
#include "framework/base/translate.h"
#include "framework/serial/archive/archive_containers.h"
#include "framework/serial/xml/archive_xml.h"
#include "framework/units/units_model.h"

namespace quor::units {

namespace {

void serializeScaling(Archive& archive, const char* factor, const char* offset, UnitScaling& scaling) {
    // A missing factor must stay 0, which counts as unknown. The default factor of 1 would pass
    // for a real conversion.
    if (archive.isLoading()) scaling = {0, 0};
    archive.serializeAttribute(factor, scaling.m);
    archive.serializeAttribute(offset, scaling.c);
}

/// Stores or loads what quantities and units have in common.
template <class Described>
void serializeDescription(Archive& archive, Described& object) {
    archive.serializeElementUnlessDefault("description", object.description, String());
    archive.serializeElementUnlessDefault("attributes", object.attributes, std::map<String, String>());
}

/// Returns the id of the unit to which this one is relative, without the quantity. Throws an Exception if the
/// two units have different quantities.
String relativeUnitId(const Unit& unit) {
    // Without a colon, the text names no quantity, so there is nothing to compare.
    if (unit.relativeTo.find(':') == String::npos) return unit.relativeTo;
    const UnitID base = UnitID::fromText(unit.relativeTo);
    if (base.quantity != unit.id.quantity) throw Exception("relative unit quanitity does not match unit ID");
    return base.unit;
}

Unit loadUnit(Archive& archive) {
    Unit unit;
    String id;
    archive.serializeAttribute("id", id);
    // Older texts have other names for some attributes.
    archive.serializeAttribute("long_name", unit.name);
    // The older attribute is read before the current one for the same field, so the current one
    // wins if a text has both.
    archive.serializeAttribute("display_unit", unit.abbreviation);
    archive.serializeAttribute("name", unit.name);
    archive.serializeAttribute("unit", unit.abbreviation);
    serializeScaling(archive, "m", "c", unit.scaling);
    serializeScaling(archive, "rel_m", "rel_c", unit.relativeScaling);
    serializeDescription(archive, unit);
    archive.serializeElement("aliases", unit.aliases);
    archive.serializeAttribute("rel", unit.relativeTo);
    // Fills the same field as "rel", and wins if both are present. Storing writes only "rel".
    archive.serializeAttribute("user_src", unit.relativeTo);

    unit.id = UnitID::fromText(id);
    // Has to follow the assignment of the id, because the quantities of both are compared.
    unit.relativeTo = relativeUnitId(unit);
    unit.fromUserFile = true;
    return unit;
}

// Takes a copy, because the functions shared with loading need an object that they can change.
// `fromUserFile` is not stored, since loading sets it for each unit.
void storeUnit(Archive& archive, Unit unit) {
    String id = unit.id.toText();
    archive.serializeAttribute("id", id);
    archive.serializeAttribute("name", unit.name);
    archive.serializeAttribute("unit", unit.abbreviation);
    serializeScaling(archive, "m", "c", unit.scaling);
    // A relative scaling means something only together with the unit that it refers to.
    if (!unit.relativeTo.empty()) {
        serializeScaling(archive, "rel_m", "rel_c", unit.relativeScaling);
        archive.serializeAttribute("rel", unit.relativeTo);
    }
    serializeDescription(archive, unit);
    archive.serializeElementUnlessDefault("aliases", unit.aliases, std::list<String>());
}

void loadQuantity(Archive& archive, UnitsModel& units) {
    UnitQuantityData data;
    archive.serializeAttribute("id", data.id);
    archive.serializeAttribute("name", data.name);
    archive.serializeAttribute("override", data.override);
    serializeDescription(archive, data);
    // Returning before the units are read skips them along with their quantity.
    if (data.id.empty()) {
        archive.reportError(translate("Loading units: Ignored 'quantity' with empty 'id' attribute"));
        return;
    }
    UnitQuantity& quantity = units.addQuantity(std::move(data));
    // `loadUnit` compares quantities as they are written in the text; only afterwards does
    // `addUnit` set this quantity in the unit's id.
    for (ArchiveSection unit("unit", archive); unit.next();) quantity.addUnit(loadUnit(archive));
}

void storeQuantity(Archive& archive, UnitQuantityData quantity) {
    archive.serializeAttribute("id", quantity.id);
    archive.serializeAttribute("name", quantity.name);
    // May be left out if false, because that is the value a quantity has before loading.
    if (quantity.override) archive.serializeAttribute("override", quantity.override);
    serializeDescription(archive, quantity);
    ArchiveSection element("unit", archive);
    for (const Unit& unit : quantity.units) {
        element.next();
        storeUnit(archive, unit);
    }
}

} // namespace

void serialize(Archive& archive, UnitsModel& units) {
    // While loading, `next` tells whether another element follows. While storing, it is called
    // before each quantity is written.
    ArchiveSection element("quantity", archive);
    if (archive.isLoading()) {
        while (element.next()) loadQuantity(archive, units);
        return;
    }
    for (const auto& quantity : units.rows()) {
        element.next();
        storeQuantity(archive, *quantity);
    }
}

String writeUnitsXml(const UnitsModel& units) {
    ArchiveXml archive(ArchiveMode::Store);
    // `serialize` can also load and therefore wants a model that it can change, which `units` is
    // not.
    UnitsModel copy = units;
    archive.serializeElement("units", copy);
    return archive.toString();
}

void readUnitsXml(UnitsModel& units, const String& text) {
    ArchiveXml archive(ArchiveMode::Load);
    // Connected before the text is parsed, so that warnings from parsing reach the log, too.
    archive.failed.connect(
        [](const String& warning) { logging::Log::write(logging::Level::Warning, warning); });
    archive.fromString(text);
    archive.serializeElement("units", units);
}

} // namespace quor::units
