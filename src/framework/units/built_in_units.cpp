/*
 * Holds the program's own quantities and units as constant data, and builds from them the one
 * model that its callers share. The first call of `builtInUnits` walks the table once: a quantity
 * is added for each outer row, then a unit for each row inside it, and the names are translated on
 * the way. A unit is stored as a factor and an offset from the first unit of its quantity, so two
 * units convert by way of that first one. The finished model is const and stays until the program
 * ends, so pointers to its units stay usable after a lookup.
 */
#include "framework/units/built_in_units.h"

#include <initializer_list>

#include "framework/base/translate.h"

namespace quor::units {

namespace {

// One unit as the table writes it. The braces fill the members by position, so a row that has
// aliases must also write the offset before them, even if it is 0, as "deg" does: 57.2957795, 0,
// {"Deg"}. A row without aliases can stop after the factor. The first row of a quantity needs the
// factor 1 and the offset 0, since `rootUnit` takes the first unit with such a scaling as the one
// from which the others are converted. Later rows may have the same scaling, as "AFR" after "LA"
// or "W.s" after "J", and then the order alone decides.
struct UnitRow {
    // Becomes the unit part of the id that setups store, such as "kPa" in "pressure:kPa", so a
    // changed id is no longer found by it. It must be unique within its quantity, because
    // `findUnitById` returns the first match, but case counts: "mW" and "MW" are two units. Other
    // quantities may use the same id: "Hz" occurs in angular_speed, frequency, heart_rate and
    // respiratory_rate, with the factor 0.159154943 in the first of them. It must not contain a
    // colon, at which `UnitID::fromText` would split it.
    const char* id;
    // Shown behind numbers as it stands here, without translation. It may differ from the id,
    // which keeps to characters that are easy to type: "m/s/s" is shown as "m/s²", and "us" with a
    // micro sign. Both are accepted when somebody types a unit.
    const char* abbreviation;
    // In English, as the key for `translate`. The model holds the translated name, and that is the
    // one which `findUnitByName` and `findTypedUnit` compare with a text. The latter also takes it
    // with an "s" at the end, so that in English "5 newtons" finds "Newton".
    const char* name;
    /// The value in this unit is m * the value in the first unit of the quantity + c.
    double m;
    // Needed only where the zero points differ, which in this table is the case for Fahrenheit and
    // Kelvin: 100 °C becomes 1.8 * 100 + 32 = 212 °F, and 0 °C becomes 273.15 K. The offset is in
    // this unit, not in the first one, as it is added after the multiplication. Differences must
    // not get it, so temperature_diff lists the same factors without offsets: 10 degrees more in
    // Celsius are 18 more in Fahrenheit.
    double c = 0;
    // Other spellings that find the unit but are never shown in its place.
    // `findUnitByAbbreviation` compares them exactly, hence both "KPH" and "kph"; `findTypedUnit`
    // ignores case. An abbreviation wins over an equal alias in the exact search. In the search
    // without case, an alias that equals a text of another unit of the quantity makes that
    // spelling ambiguous, and then neither unit is found.
    std::initializer_list<const char*> aliases = {};
};

// One quantity, whose units convert into each other by a factor and an offset alone. Values that
// are related in another way need a quantity of their own. That is why fuel_economy and
// fuel_consumption are separate, as are afr and far: one is the reciprocal of the other, which no
// factor can express. The gauge pressures are separate from "pressure" because the difference
// between them is the surrounding air pressure, which isn't a constant.
struct QuantityRow {
    // The part before the colon in stored ids, as in "pressure:kPa". `addUnit` copies it into the
    // ids of the units, so the rows inside don't repeat it. Code refers to it as well:
    // `secondsOfTime` names the quantity "time" and its unit "s".
    const char* id;
    // In English, and translated when the model is built, like the names of the units. It is only
    // for display, so unlike the id it can change without an effect on stored units.
    const char* name;
    // An initializer_list only refers to its elements. Here they last as long as the program,
    // since the table is a constant at namespace scope. A row that a function builds and returns
    // would be left with lists whose elements are gone. The order of the units is kept in the
    // model and so is the order of its rows.
    std::initializer_list<UnitRow> units;
};

// Existing setups were scaled with exactly these factors, some of which are rounded: don't change them. The
// signs for micro, ohm (U+2126) and phi aren't the Greek letters, which look the same.
// clang-format off
constexpr QuantityRow quantityRows[] = {
    {"unitless", "-", {
        {"", "", "Unitless", 1},
    }},
    {"acceleration", "Acceleration / Gravity", {
        {"m/s/s", "m/s²", "Metres / Second Squared", 1, 0, {"m/s^2", "m/s2"}},
        {"G", "G", "G Force", 0.101971621},
        {"mG", "mG", "Milli G Force", 101.971621},
        {"uG", "\u00B5G", "Micro G Force", 101971.621},
        {"mm/s/s", "mm/s²", "Millimetres / Second Squared", 1000},
        {"ft/s/s", "ft/s²", "Feet / Second Squared", 3.2808399},
        {"in/s/s", "in/s²", "Inches / Second Squared", 39.3700787},
    }},
    {"afr", "Air Fuel Ratio", {
        {"LA", "λ", "Lambda", 1},
        {"AFR", "AFR (λ)", "AFR (Lambda)", 1},
        {"AFR Ethanol", "AFR Ethanol", "AFR Ethanol", 9},
        {"AFR Methanol", "AFR Methanol", "AFR Methanol", 6.4},
        {"AFR Gasoline", "AFR Gasoline", "AFR Gasoline", 14.7},
        {"AFR Diesel", "AFR Diesel", "AFR Diesel", 14.5},
        {"AFR Propane", "AFR Propane", "AFR Propane", 15.5},
        {"AFR H2", "AFR H2", "AFR Hydrogen", 34},
        {"AFR GNG", "AFR GNG", "AFR CNG", 17.2},
    }},
    {"far", "Fuel Air Ratio", {
        {"phi", "\u03D5", "Phi", 1},
        {"FAR Ethanol", "FAR Ethanol", "FAR Ethanol", 1 / 9.0},
        {"FAR Methanol", "FAR Methanol", "FAR Methanol", 1 / 6.4},
        {"FAR Gasoline", "FAR Gasoline", "FAR Gasoline", 1 / 14.7},
        {"FAR Diesel", "FAR Diesel", "FAR Diesel", 1 / 14.5},
        {"FAR Propane", "FAR Propane", "FAR Propane", 1 / 15.5},
        {"FAR H2", "FAR H2", "FAR Hydrogen", 1 / 34.0},
        {"FAR GNG", "FAR GNG", "FAR CNG", 1 / 17.2},
    }},
    {"angle", "Angle", {
        {"rad", "rad", "Radian", 1},
        {"deg", "°", "Degree", 57.2957795, 0, {"Deg"}},
        {"rev", "rev", "Revolution", 0.159154943},
    }},
    {"angular_accel", "Angular Acceleration", {
        {"rad/s/s", "rad/s²", "Radians / Second Squared", 1},
        {"deg/s/s", "deg/s²", "Degrees / Second Squared", 57.2957795, 0, {"deg/s^2", "deg/s2"}},
        {"rev/s/s", "rev/s²", "Revolutions / Second Squared", 0.15915494309},
        {"rpm/s", "rpm/s", "RPM / Second", 9.54929658551},
    }},
    {"angular_speed", "Angular Speed", {
        {"rad/s", "ω", "Radians / Second", 1},
        {"deg/s", "°/s", "Degrees / Second", 57.2957795},
        {"rps", "rps", "Revolutions / Second", 0.159154943},
        {"rpm", "rpm", "Revolutions / Minute", 9.54929659, 0, {"RPM", "1/min", "U/min"}},
        {"rph", "rph", "Revolutions / Hour", 572.957795},
        {"Hz", "Hz", "Hertz", 0.159154943},
    }},
    {"area", "Area", {
        {"m2", "m²", "Square Metres", 1},
        {"km2", "km²", "Square Kilometres", 1e-06},
        {"mm2", "mm²", "Square Millimetres", 1000000},
        {"ft2", "ft²", "Square Feet", 10.7639104},
    }},
    {"current", "Current", {
        {"A", "A", "Amp", 1},
        {"kA", "kA", "Kiloamp", 0.001},
        {"MA", "MA", "Megaamp", 1e-06},
        {"mA", "mA", "Milliamp", 1000},
        {"uA", "\u00B5A", "Microamp", 1000000},
    }},
    {"data_size", "Data Size", {
        {"B", "B", "Byte", 1},
        {"kB", "kB", "Kilobyte", 0.001},
        {"MB", "MB", "Megabyte", 1e-06},
        {"GB", "GB", "Gigabyte", 1e-09},
        {"TB", "TB", "Terabyte", 1e-12},
        {"KiB", "KiB", "Kibibyte", 1 / 1024.0},
        {"MiB", "MiB", "Mebibyte", 9.53674316406251e-07},
        {"GiB", "GiB", "Gibibyte", 1 / 1073741824.0},
        {"TiB", "TiB", "Tebibyte", 1 / 1099511627776.0},
    }},
    {"distance", "Distance", {
        {"m", "m", "Metre", 1},
        {"km", "km", "Kilometre", 0.001},
        {"cm", "cm", "Centimetre", 100},
        {"mm", "mm", "Millimetre", 1000},
        {"mi", "mi", "Mile", 0.000621371192},
        {"yd", "yd", "Yard", 1.0936133},
        {"ft", "ft", "Foot", 3.2808399},
        {"in", "in", "Inch", 39.3700787},
        {"ly", "ly", "Light Year", 1.05702341e-16},
    }},
    {"energy", "Energy", {
        {"J", "J", "Joule", 1},
        {"kJ", "kJ", "Kilojoule", 0.001},
        {"MJ", "MJ", "Megajoule", 1e-06},
        {"cal", "cal", "Calorie", 0.239005736},
        {"kcal", "kcal", "Kilocalorie", 0.000239005736},
        {"W.s", "W.s", "Watt Second", 1},
        {"W.h", "W.h", "Watt Hour", 0.000277777778},
        {"kW.h", "kW.h", "Kilowatt Hour", 2.77777778e-07},
    }},
    {"force", "Force", {
        {"N", "N", "Newton", 1},
        {"lbf", "lbf", "Pounds Force", 0.224808943},
    }},
    {"frequency", "Frequency", {
        {"Hz", "Hz", "Hertz", 1},
        {"kHz", "kHz", "Kilohertz", 0.001},
        {"MHz", "MHz", "Megahertz", 1e-06},
        {"GHz", "GHz", "Gigahertz", 1e-09},
        {"THz", "THz", "Terahertz", 1e-12},
    }},
    {"fraction", "Fraction / Percent", {
        {"frac", "frac", "Fraction", 1},
        {"%", "%", "Percent", 100},
    }},
    {"fuel_economy", "Fuel Economy", {
        {"km/L", "km/L", "Kilometres / Litre", 1},
        {"mpg UK", "mpg UK", "Miles / UK Gallon", 2.82481053},
        {"mpg US", "mpg US", "Miles / US Gallon", 2.35214583},
    }},
    {"fuel_consumption", "Fuel Consumption", {
        {"L/km", "L/km", "Litres / Kilometre", 1},
        {"L/100km", "L/100km", "Litres / 100 Kilometres", 100, 0, {"l/100km"}},
        {"UKgal/mile", "UKgal/mile", "UK Gallons / Mile", 0.354006044, 0, {"UK g/mile"}},
        {"USgal/mile", "USgal/mile", "US Gallons / Mile", 0.425143707, 0, {"US g/mile"}},
    }},
    {"heart_rate", "Heart Rate", {
        {"Beats/s", "Beats/s", "Beats / Second", 1},
        {"bpm", "bpm", "Beats / Minute", 60},
        {"Beats/h", "Beats/h", "Beats / Hour", 3600},
        {"Hz", "Hz", "Hertz", 1},
    }},
    {"rel_humidity", "Humidity (Relative)", {
        {"%", "%", "Percent", 1},
    }},
    {"mass", "Mass", {
        {"g", "g", "Gram", 1},
        {"kg", "kg", "Kilogram", 0.001},
        {"t", "t", "Metric Tonne", 1e-06},
        {"mg", "mg", "Milligram", 1000},
        {"ug", "\u00B5g", "Microgram", 1000000},
        {"oz", "oz", "Ounce", 0.0352739619},
        {"lb", "lb", "Pound", 0.00220462262},
    }},
    {"mass_flow", "Mass Flow", {
        {"g/s", "g/s", "Grams / Second", 1},
        {"g/min", "g/min", "Grams / Minute", 60},
        {"g/h", "g/h", "Grams / Hour", 3600},
        {"kg/s", "kg/s", "Kilograms / Second", 0.001},
        {"kg/min", "kg/min", "Kilograms / Minute", 0.06},
        {"kg/h", "kg/h", "Kilograms / Hour", 3.6},
        {"lb/s", "lb/s", "Pounds / Second", 0.00220462262},
        {"lb/min", "lb/min", "Pounds / Minute", 0.132277357},
        {"lb/h", "lb/h", "Pounds / Hour", 7.93664144},
        {"oz/s", "oz/s", "Ounce / Second", 0.03527396192},
        {"oz/min", "oz/min", "Ounce / Minute", 2.11643772},
        {"oz/h", "oz/h", "Ounce / Hour", 126.986263},
    }},
    {"power", "Power", {
        {"W", "W", "Watt", 1},
        {"mW", "mW", "Milliwatt", 1000},
        {"kW", "kW", "Kilowatt", 0.001, 0, {"KW"}},
        {"MW", "MW", "Megawatt", 1e-06},
        {"GW", "GW", "Gigawatt", 1e-09},
        {"hp", "hp", "Horsepower", 0.00134102209},
        {"J/s", "J/s", "Joules / Second", 1},
        {"cal/s", "cal/s", "Calories / Second", 0.239005736},
        {"cal/min", "cal/min", "Calories / Minute", 14.340344},
        {"cal/hour", "cal/hour", "Calories / Hour", 860.42065},
        {"kcal/s", "kcal/s", "Kilocalories / Second", 0.000239005736},
        {"kcal/min", "kcal/min", "Kilocalories / Minute", 0.014340344},
        {"kcal/hour", "kcal/hour", "Kilocalories / Hour", 0.86042065},
    }},
    {"pressure", "Pressure", {
        {"Pa", "Pa", "Pascal", 1},
        {"kPa", "kPa", "Kilopascal", 0.001, 0, {"kpa"}},
        {"MPa", "MPa", "Megapascal", 1e-06},
        {"bar", "bar", "Bar", 1e-05},
        {"mbar", "mbar", "Millibar", 0.01, 0, {"hPa"}},
        {"at", "at", "Atmosphere (Technical)", 1.0197e-05},
        {"atm", "atm", "Atmosphere (Standard)", 9.8692e-06},
        {"torr", "torr", "Torr", 0.00750061683},
        {"mtorr", "mtorr", "Millitorr", 7.50061683},
        {"psi", "psi", "Pounds / Square Inch", 0.000145037738, 0, {"PSI"}},
        {"mmHg", "mmHg", "Millimetres of Mercury", 0.00750061683},
        {"inHg", "inHg", "Inches of Mercury", 0.000295333727},
        {"inH2O", "inH2O", "Inches of Water", 0.00402},
        {"mmH2O", "mmH2O", "Millimetres of Water", 0.101974},
        {"cmH2O", "cmH2O", "Centimetres of Water", 0.0101974},
        {"mH2O", "mH2O", "Metres of Water", 0.000101974},
        {"kg/cm2", "kg/cm²", "Kilograms per Square Centimetre", 1.0197e-05},
    }},
    {"pressure_gauge", "Pressure (Gauge)", {
        {"Pa(g)", "Pa(g)", "Pascal (gauge)", 1},
        {"kPa(g)", "kPa(g)", "Kilopascal (gauge)", 0.001},
        {"bar(g)", "bar(g)", "Bar (gauge)", 1e-05},
        {"mbar(g)", "mbar(g)", "Millibar (gauge)", 0.01},
        {"at(g)", "at(g)", "Atmosphere (Technical) (gauge)", 1.0197e-05},
        {"atm(g)", "atm(g)", "Atmosphere (gauge)", 9.8692e-06},
        {"torr(g)", "torr(g)", "Torr (gauge)", 0.0075006},
        {"mtorr(g)", "mtorr(g)", "Millitorr (gauge)", 7.50061683},
        {"psi(g)", "psi(g)", "Pounds / Square Inch (gauge)", 0.000145037738},
        {"mmHg(g)", "mmHg(g)", "Millimetres of Mercury (gauge)", 0.00750061683},
        {"inHg(g)", "inHg(g)", "Inches of Mercury (gauge)", 0.000295333727},
        {"inH2O(g)", "inH2O(g)", "Inches of Water (gauge)", 0.00402},
        {"mmH2O(g)", "mmH2O(g)", "Millimetres of Water (gauge)", 0.101974},
        {"cmH2O(g)", "cmH2O(g)", "Centimetres of Water (gauge)", 0.0101974},
        {"mH2O(g)", "mH2O(g)", "Metres of Water (gauge)", 0.000101974},
        {"kg/cm2(g)", "kg/cm²(g)", "Kilograms per Square Centimetre (gauge)", 1.0197e-05},
    }},
    {"resistance", "Resistance", {
        {"ohm", "Ω", "Ohm", 1},
        {"kohm", "kΩ", "Kiloohm", 0.001},
        {"Mohm", "MΩ", "Megaohm", 1e-06},
    }},
    {"respiratory_rate", "Respiratory Rate", {
        {"Breaths/s", "Breaths/s", "Breaths / Second", 1},
        {"Breaths/min", "Breaths/min", "Breaths / Minute", 60},
        {"Breaths/h", "Breaths/h", "Breaths / Hour", 3600},
        {"Hz", "Hz", "Hertz", 1},
    }},
    {"speed", "Speed", {
        {"m/s", "m/s", "Metres / Second", 1},
        {"km/h", "km/h", "Kilometres / Hour", 3.6, 0, {"KPH", "kph", "km/hr"}},
        {"km/s", "km/s", "Kilometres / Second", 0.001, 0, {"kps"}},
        {"mph", "mph", "Miles / Hour", 2.23693629, 0, {"MPH"}},
        {"mi/s", "mi/s", "Miles / Second", 0.000621371192},
        {"kt", "kt", "Knots", 1.94384449, 0, {"knots"}},
        {"ft/s", "ft/s", "Feet / Second", 3.2808399},
    }},
    {"temperature", "Temperature", {
        {"C", "°C", "Celsius", 1, 0, {"degC", "deg C"}},
        {"F", "°F", "Fahrenheit", 1.8, 32, {"degF", "deg F"}},
        {"K", "K", "Kelvin", 1, 273.15},
    }},
    {"temperature_diff", "Temperature Difference", {
        {"dC", "Δ°C", "Celsius", 1},
        {"dF", "Δ°F", "Fahrenheit", 1.8},
        {"dK", "ΔK", "Kelvin", 1},
    }},
    {"throughput", "Throughput", {
        {"Packets/s", "Packets/s", "Packets / Second", 1},
    }},
    {"time", "Time", {
        {"s", "s", "Second", 1, 0, {"sec"}},
        {"ms", "ms", "Millisecond", 1000, 0, {"msec"}},
        {"us", "\u00B5s", "Microsecond", 1000000, 0, {"usec"}},
        {"min", "min", "Minute", 0.016666666667},
        {"h", "h", "Hour", 0.000277777778},
        {"day", "day", "Day", 1.15740741e-05},
    }},
    {"torque", "Torque", {
        {"N.m", "N.m", "Newton Metre", 1, 0, {"Nm"}},
        {"N.cm", "N.cm", "Newton Centimetre", 100},
        {"ft.lb", "ft.lb", "Foot Pound", 0.7375621},
        {"dyn.cm", "dyn.cm", "Dyne Centimetre", 10000000},
    }},
    {"voltage", "Voltage", {
        {"V", "V", "Volt", 1},
        {"mV", "mV", "Millivolt", 1000},
        {"uV", "\u00B5V", "Microvolt", 1000000},
        {"kV", "kV", "Kilovolt", 0.001, 0, {"KV"}},
        {"MV", "MV", "Megavolt", 1e-06},
    }},
    {"volume", "Volume", {
        {"m3", "m³", "Cubic Metre", 1},
        {"cc", "cc", "Cubic Centimetre", 1000000},
        {"L", "L", "Litre", 1000, 0, {"l"}},
        {"ml", "ml", "Millilitre", 1000000},
        {"ul", "\u00B5l", "Microlitre", 1000000000},
        {"cft", "ft³", "Cubic Foot", 35.31466672},
        {"cin", "in³", "Cubic Inch", 61023.74409},
        {"UKgal", "UKgal", "UK Gallon", 219.969157},
        {"USgal", "USgal", "US Gallon", 264.172052},
    }},
    {"volume_flow", "Volume Flow", {
        {"m3/s", "m³/s", "Cubic Metre / Second", 1},
        {"cm3/s", "cm³/s", "Cubic Centimetre / Second", 1000000},
        {"L/s", "L/s", "Litre / Second", 1000},
        {"ml/s", "ml/s", "Millilitre / Second", 1000000},
        {"m3/min", "m³/min", "Cubic Metre / Minute", 60},
        {"cm3/min", "cm³/min", "Cubic Centimetre / Minute", 60000000},
        {"L/min", "L/min", "Litre / Minute", 60000, 0, {"l/min"}},
        {"ml/min", "ml/min", "Millilitre / Minute", 60000000},
        {"m3/h", "m³/h", "Cubic Metre / Hour", 3600},
        {"L/h", "L/h", "Litre / Hour", 3600000, 0, {"l/h"}},
        {"ml/h", "ml/h", "Millilitre / Hour", 3600000000},
        {"UKgal/h", "UKgal/h", "UK Gallon / Hour", 791888.9652},
        {"USgal/h", "USgal/h", "US Gallon / Hour", 951019.3872},
        {"UKgal/min", "UKgal/min", "UK Gallon / Minute", 13198.14942},
        {"USgal/min", "USgal/min", "US Gallon / Minute", 15850.32312},
        {"UKgal/s", "UKgal/s", "UK Gallon / Second", 219.969157},
        {"USgal/s", "USgal/s", "US Gallon / Second", 264.172052},
    }},
};
// clang-format on

UnitsModel makeBuiltInUnits() {
    // Filled here while it can still be changed. Callers get it only as const, through
    // `builtInUnits`.
    UnitsModel units;
    // Takes the rows in the order of the table, and leaves the table as it is.
    for (const QuantityRow& row : quantityRows) {
        // The quantity must have its id before units are added, since `addUnit` writes that id
        // into each of them. The reference is used only until the next quantity is added.
        UnitQuantity& quantity = units.addQuantity(row.id, translate(row.name));
        // The constructor takes name, abbreviation and id, the reverse of the order in the table.
        // As the three are texts, the compiler wouldn't notice if they were swapped. The
        // constructor with a separate id is needed because many abbreviations differ from the ids.
        // `fromUserFile` stays false, by which `rootUnit` prefers these units to those of users,
        // and `relativeTo` stays empty, so that `conversion` can compute directly with the two
        // scalings.
        for (const UnitRow& unit : row.units)
            quantity.addUnit(Unit(translate(unit.name), unit.abbreviation, unit.id, unit.m, unit.c)
                                 .withAliases({unit.aliases.begin(), unit.aliases.end()}));
    }
    // The quantities already carry their translated names here, and nothing translates them again
    // later.
    return units;
}

} // namespace

// Hands out the same model to all callers. For example, 30 psi in kPa is 30 / 0.000145037738 Pa,
// times 0.001, which is about 206.843.
const UnitsModel& builtInUnits() {
    // Built in the first call, not at the start of the program, so that the language can be set
    // before. If several threads make the first call at once, C++ lets one build the model while
    // the others wait. A later change of language has no effect on the names.
    static const UnitsModel units = makeBuiltInUnits();
    // A reference, so that no call copies the whole table. Code that wants to change units needs a
    // copy of its own.
    return units;
}

} // namespace quor::units
