/*
 * Holds the functions that formulas can call in one constant table, and finds them by name. All
 * have the same signature: they get the machine and a view of the arguments on its stack, and
 * return a new value. Templates adapt plain functions on numbers, objects or texts to that
 * signature. The machine turns the arguments into the type that is needed, and throws if it can't.
 * Pointers into the table stay valid, so instructions can hold them.
 */
#include "ecu/formula/formula_functions.h"

#include <algorithm>
#include <cmath>

#include "ecu/formula/formula_a2l_lexer.h"
#include "ecu/formula/formula_a2l_vm.h"
#include "ecu/formula/interpolation.h"
#include "ecu/model/ecu_object.h"
#include "framework/base/characters.h"

namespace quorcom {

namespace {

using Arguments = FormulaFunction::Arguments;
using Value = FormulaA2LValue;

// The function is a template argument, so each instance is a plain function whose address fits
// FormulaFunction::apply. Arguments outside its domain give NaN, as in sqrt(-1).
template <double (*function)(double)>
Value ofOneNumber(const FormulaA2LVM& machine, Arguments arguments) {
    return Value::of(function(machine.toNumber(arguments[0])));
}

template <double (*function)(double, double)>
Value ofTwoNumbers(const FormulaA2LVM& machine, Arguments arguments) {
    return Value::of(function(machine.toNumber(arguments[0]), machine.toNumber(arguments[1])));
}

Value physicalValue(const FormulaA2LVM& machine, Arguments arguments) {
    return Value::of(machine.toNumber(arguments[0]));
}

/// Applies a function to an object. If the argument is no object, returns it as a number.
template <double (*function)(const EcuObject&, const ICalibration*)>
Value ofObject(const FormulaA2LVM& machine, Arguments arguments) {
    if (machine.resolved(arguments[0]).kind != FormulaSymbol::ObjectReference)
        return physicalValue(machine, arguments);
    return Value::of(function(machine.toObject(arguments[0]), machine.context()));
}

// The result is a number, not a text of hexadecimal digits. Only the cells are raw; the axes are
// still searched with physical values.
double rawValue(const EcuObject& object, const ICalibration* calibration) {
    return currentValueOf(object, CellValues::Raw, calibration);
}

template <class Precedes>
double extremeCell(const EcuObject& object, const ICalibration* calibration) {
    // Starting with a real cell instead of 0 keeps 0 from winning when all cells are above or
    // below it.
    double extreme = object.readPhysical(defaultPosition, calibration).value.toDouble();
    const Dimensions shape = object.shape(calibration);
    for (uint32_t cell = 0, count = shape.product(); cell < count; ++cell) {
        const Dimensions position = shape.offsetToAxes(cell, IndexMode::LastVariesFastest);
        // With std::greater as the order, std::min returns the larger value: the cells 3, 7 and 5
        // give 7.
        extreme = std::min(extreme, object.readPhysical(position, calibration).value.toDouble(), Precedes());
    }
    return extreme;
}

Value inputAt(const FormulaA2LVM& machine, Arguments arguments) {
    // The index counts from 0, and 1.9 means 1. It is compared as a double before the cast, so
    // negative, huge and NaN indexes give an undefined value, which counts as 0.
    const double index = std::trunc(machine.toNumber(arguments[0]));
    return index >= 0 && index < double(machine.inputs().size()) ? machine.inputs()[size_t(index)] : Value();
}

Value textOfNumber(const FormulaA2LVM& machine, Arguments arguments) {
    // A literal is returned as it is. An object gives the text of its number, not its own text.
    if (arguments[0].kind == FormulaSymbol::StringLiteral) return arguments[0];
    return Value::of(quor::toString(machine.toNumber(arguments[0])).toUtf8());
}

/// Changes a text. If nothing changes, an object stays an object.
template <std::string (*change)(std::string)>
Value ofText(const FormulaA2LVM& machine, Arguments arguments) {
    const std::string text = machine.toText(arguments[0]);
    std::string changed = change(text);
    return changed == text ? arguments[0] : Value::of(std::move(changed));
}

std::string withoutBlanks(std::string text) {
    text.erase(0, text.find_first_not_of(formulaBlanks));
    // The text ends at the first zero byte. This comes before the last step, so that blanks in
    // front of that byte are removed too.
    text.resize(std::min(text.find('\0'), text.size()));
    // If no other character is left, npos + 1 wraps to 0 and the whole text is erased.
    return text.erase(text.find_last_not_of(formulaBlanks) + 1);
}

template <char (*change)(char)>
std::string withEachByte(std::string text) {
    std::ranges::transform(text, text.begin(), change);
    return text;
}

Value interpolated(const FormulaA2LVM& machine, Arguments arguments) {
    // The first argument is the object, the others are coordinates. Checking here gives the
    // exception that evaluate() promises, where interpolateAt() would throw std::domain_error.
    if (arguments.size() - 1 > mostInterpolatedAxes)
        throw FormulaA2LVMException("Too many arguments for interp()");
    std::vector<double> coordinates;
    for (const Value& argument : arguments.subspan(1)) coordinates.push_back(machine.toNumber(argument));
    return Value::of(
        interpolateAt(machine.toObject(arguments[0]), coordinates, CellValues::Physical, machine.context()));
}

// An entry without a number takes one argument. Names have to be unique, as the search stops at
// the first match.
constexpr FormulaFunction formulaFunctions[] = {
    {"sin", ofOneNumber<::sin>},
    {"cos", ofOneNumber<::cos>},
    {"tan", ofOneNumber<::tan>},
    {"asin", ofOneNumber<::asin>},
    {"acos", ofOneNumber<::acos>},
    {"atan", ofOneNumber<::atan>},
    {"atan2", ofTwoNumbers<::atan2>, 2},
    {"sinh", ofOneNumber<::sinh>},
    {"cosh", ofOneNumber<::cosh>},
    {"tanh", ofOneNumber<::tanh>},
    {"asinh", ofOneNumber<::asinh>},
    {"acosh", ofOneNumber<::acosh>},
    {"atanh", ofOneNumber<::atanh>},
    {"exp", ofOneNumber<::exp>},
    {"log", ofOneNumber<::log>},
    {"log10", ofOneNumber<::log10>},
    {"sqrt", ofOneNumber<::sqrt>},
    {"abs", ofOneNumber<::fabs>},
    {"pow", ofTwoNumbers<::pow>, 2},
    {"hex", ofObject<rawValue>},
    {"phy", physicalValue},
    {"min", ofObject<extremeCell<std::less<>>>},
    {"max", ofObject<extremeCell<std::greater<>>>},
    {"arg", inputAt},
    {"ceil", ofOneNumber<::ceil>},
    {"floor", ofOneNumber<::floor>},
    {"trim", ofText<withoutBlanks>},
    {"string", textOfNumber},
    {"upper_case", ofText<withEachByte<quor::upperAscii<char>>>},
    {"lower_case", ofText<withEachByte<quor::lowerAscii<char>>>},
    {"interp", interpolated, 2, true},
};

} // namespace

const FormulaFunction* findFormulaFunction(std::string_view name) {
    const auto found = std::ranges::find(formulaFunctions, name, &FormulaFunction::name);
    return found == std::end(formulaFunctions) ? nullptr : found;
}

} // namespace quorcom
