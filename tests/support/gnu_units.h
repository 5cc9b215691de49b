/*
 * Translates the program's unit ids into expressions that GNU units understands, and has that
 * program convert between them. Expressions are built first, then all pairs are sent in a single
 * run, and the answers are matched to the pairs by their order.
 */
#pragma once

#include <cstdio>
#include <cstdlib>
#include <map>
#include <sstream>
#include <string>
#include <vector>

#include "framework/base/numbers.h"
#include "framework/units/unit_quantity.h"

// Functions that ask the program "units" about units.

inline bool hasGnuUnits() {
    return std::system("command -v units > /dev/null") == 0;
}

/// Returns what "units" calls a part of a unit's id, or a whole id whose parts mean something else to it.
/// Empty if the names are the same.
inline std::string gnuName(const std::string& id) {
    // Keys with a colon are a quantity and a whole id, the others are single parts between
    // slashes. Names such as degC stand for differences of temperature, so only the scale counts,
    // not the zero point.
    static const std::map<std::string, std::string> names = {
        {"angular_speed:Hz", "turn/s"},
        {"pressure:kg/cm2", "kg gravity/cm2"},
        {"fuel_economy:mpg UK", "mile/brgallon"},
        {"fuel_economy:mpg US", "mile/usgallon"},
        {"%", "percent"},
        {"Beats", "1"},
        {"Breaths", "1"},
        {"C", "degC"},
        {"F", "degF"},
        {"G", "gravity"},
        {"N.cm", "N cm"},
        {"N.m", "N m"},
        {"Packets", "1"},
        {"UKgal", "brgallon"},
        {"USgal", "usgallon"},
        {"W.h", "W hr"},
        {"W.s", "W s"},
        {"bpm", "1/min"},
        {"cc", "cm3"},
        {"cft", "ft3"},
        {"cin", "in3"},
        {"cmH2O", "cm water"},
        {"dC", "degC"},
        {"dF", "degF"},
        {"dK", "K"},
        {"deg", "degree"},
        {"dyn.cm", "dyne cm"},
        {"frac", "1"},
        {"ft.lb", "ft lbf"},
        {"h", "hr"},
        {"kW.h", "kW hr"},
        {"kt", "knot"},
        {"mG", "milligravity"},
        {"mH2O", "m water"},
        {"rad", "radian"},
        {"rev", "turn"},
        {"rph", "turn/hr"},
        {"rpm", "turn/min"},
        {"rps", "turn/s"},
        {"uG", "microgravity"},
    };
    const auto name = names.find(id);
    return name == names.end() ? "" : name->second;
}

// Puts each part in parentheses, so that a name of several words stays together when it is
// divided. "km/h" becomes "((km)/(hr))".
inline std::string gnuExpression(const quor::units::UnitQuantity& quantity, const quor::units::Unit& unit) {
    std::string id = unit.id.unit.toUtf8();
    std::string quantityId = quantity.id.toUtf8();
    // Removes the mark of a gauge pressure, which changes the zero point but not the scale.
    // "kg/cm2(g)" becomes "kg/cm2", and with the quantity "pressure" it finds the entry "kg
    // gravity/cm2".
    if (id.ends_with("(g)")) {
        id.resize(id.size() - 3);
        quantityId = "pressure";
    }
    // The whole id goes first, since splitting "kg/cm2" would give a mass per area instead of a
    // pressure.
    const std::string whole = gnuName(quantityId + ":" + id);
    if (!whole.empty()) return "(" + whole + ")";
    std::istringstream parts(id);
    std::string expression;
    for (std::string part; std::getline(parts, part, '/');) {
        const std::string name = gnuName(part);
        expression += (expression.empty() ? "((" : "/(") + (name.empty() ? part : name) + ")";
    }
    return expression + ")";
}

/// Returns how many of the second unit make one of the first, for each pair of expressions. 0 if "units"
/// refuses the pair.
inline std::vector<double> askGnuUnits(const std::vector<std::pair<std::string, std::string>>& pairs) {
    // The quotes around END keep the shell from expanding anything in the expressions. LC_ALL=C
    // gives a decimal point, and 2>&1 puts error messages among the answers.
    std::string command = "LC_ALL=C units --quiet --terse -o %.12g 2>&1 <<'END'\n";
    for (const auto& [from, to] : pairs) command += from + "\n" + to + "\n";
    command += "END\n";
    std::string text;
    FILE* const pipe = popen(command.c_str(), "r");
    // The character is an int, so that EOF differs from every byte.
    for (int character = fgetc(pipe); character != EOF; character = fgetc(pipe)) text += char(character);
    pclose(pipe);
    std::istringstream lines(text);
    std::vector<double> answers;
    // A line that isn't a number, such as an error message, counts as 0.
    for (std::string line; std::getline(lines, line);)
        answers.push_back(quor::parseNumber<double>(line).value_or(0));
    return answers;
}
