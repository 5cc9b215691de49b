/*
 * Holds the catalogue of the functions for maths scripts, and makes two lists of it: one for
 * scripts for logs, and one for scripts for displays. The signature in each table row is both
 * shown to the user and parsed, as `makeFunction` takes the name and the number of arguments from
 * it. `builtInFunctions` turns the whole table into a list on its first call. `deviceFunctions`
 * picks functions from that list by name and argument count, and adds two comparisons of its own.
 * A function that is picked therefore has to be in the main table first.
 */
#include "maths/built_in_functions.h"

#include <algorithm>
#include <string_view>

#include "framework/base/translate.h"
#include "maths/math_operation.h"

namespace qtr {

namespace {

using Function = MathFunction;

// Short names for the sets of flags in the table's `needs` column. They are joined with |, so that
// `Timebase`, which `lapDistance` gets through `laps`, could be named twice without any effect.
// `filter` is `Order` and one flag more. No name here joins `Order` and `Laps`, so the row of
// `integrate_lap` adds `Laps` itself.
constexpr unsigned none = Function::Nothing, time = Function::Timebase, order = Function::Order,
                   laps = Function::Timebase | Function::Laps,
                   distance = Function::Timebase | Function::Distance,
                   lapDistance = laps | Function::Distance, filter = Function::Order | Function::Filter;

// One form of a call, not one function. A function that takes different numbers of arguments has a
// row for each: `prev(expr)` and `prev()` are two rows with the same operation, and only their
// argument counts tell them apart. The rows are filled by position, so the order of these fields
// can't change without changing the rows. Texts are string literals, which live as long as the
// program, so views and pointers to them stay valid.
struct Entry {
    // Has a strict form, because `countArguments` and `makeFunction` parse it: the name, directly
    // followed by '(', then arguments with commas between them, then ')'. Square brackets mean
    // something to the reader only. An optional argument needs a row of its own, as "f(a [, b])"
    // would count as two arguments and the call with one would be missing.
    std::string_view signature;
    // Is `MathOperation::None` where no single operation stands behind the row: for `layer(expr1)
    // expr2`, which sets a scope, and for the comparisons that only displays have.
    MathOperation operation;
    // Flags of `MathFunction`, copied into the function unchanged. Nothing here acts on them;
    // `lap()`, for instance, carries the time base and the laps, and `lap_metres()` the distance
    // as well.
    unsigned needs;
    // Stays an untranslated literal, so that the table can be `constexpr`. `makeFunction`
    // translates it when a list is built.
    const char* help;
};

// The lines of help texts aren't wrapped, so that a search finds them.
// clang-format off
constexpr Entry entries[] = {
    {"abs(x)", MathOperation::Abs, none, "Returns the absolute value of 'x', |x|."},
    {"sin(x)", MathOperation::Sin, none, "Returns the sine of the angle 'x' radians."},
    {"cos(x)", MathOperation::Cos, none, "Returns the cosine of the angle 'x' radians."},
    {"tan(x)", MathOperation::Tan, none, "Returns the tangent of the angle 'x' radians."},
    {"asin(x)", MathOperation::Asin, none, "Returns the angle, in radians, whose sine is 'x'."},
    {"acos(x)", MathOperation::Acos, none, "Returns the angle, in radians, whose cosine is 'x'."},
    {"atan(x)", MathOperation::Atan, none, "Returns the angle, in radians, whose tangent is 'x'."},
    {"atan2(y, x)", MathOperation::Atan2, none, "Returns the angle, in radians, of the point (x, y) seen from the origin."},
    {"sinh(x)", MathOperation::Sinh, none, "Returns the hyperbolic sine of 'x'."},
    {"cosh(x)", MathOperation::Cosh, none, "Returns the hyperbolic cosine of 'x'."},
    {"tanh(x)", MathOperation::Tanh, none, "Returns the hyperbolic tangent of 'x'."},
    {"asinh(x)", MathOperation::Asinh, none, "Returns the inverse hyperbolic sine of 'x'."},
    {"acosh(x)", MathOperation::Acosh, none, "Returns the inverse hyperbolic cosine of 'x'."},
    {"atanh(x)", MathOperation::Atanh, none, "Returns the inverse hyperbolic tangent of 'x'."},
    {"pow(x, y)", MathOperation::Pow, none, "Returns the value of 'x' raised to the power 'y'.\nEquivalent to 'x ** y', but '**' binds like '*': 0.5 * $1 ** 2 is the square of all of it."},
    {"exp(x)", MathOperation::Exp, none, "Returns the constant E raised to the power 'x'."},
    {"ln(x)", MathOperation::Ln, none, "Returns the natural logarithm of 'x'."},
    {"log(x)", MathOperation::Log, none, "Returns the common (base 10) logarithm of 'x'."},
    {"log10(x)", MathOperation::Log10, none, "Returns the common (base 10) logarithm of 'x'."},
    {"log2(x)", MathOperation::Log2, none,
     "Returns the binary (base 2) logarithm of the raw value of 'x'.  Gives the bit position of the most significant bit that is set."},
    {"floor(x)", MathOperation::Floor, none, "Returns the largest whole number that is not greater than 'x'."},
    {"ceil(x)", MathOperation::Ceil, none, "Returns the smallest whole number that is not less than 'x'."},
    {"frac(x)", MathOperation::Frac, none, "Returns the fractional part of 'x'."},
    {"sqr(x)", MathOperation::Sqr, none, "Returns the square of 'x'."},
    {"sqrt(x)", MathOperation::Sqrt, none, "Returns the square root of 'x'."},
    {"int(x)", MathOperation::Int, none, "Casts 'x' to a signed integer."},
    {"uint(x)", MathOperation::UInt, none, "Casts 'x' to an unsigned integer."},
    {"bool(x)", MathOperation::Bool, none, "Casts 'x' to an boolean value.\nEvaluates to 'true' if 'x' is non-zero."},
    {"real(x)", MathOperation::Real, none, "Casts 'x' to a real number."},
    {"raw(x)", MathOperation::Raw, none, "Gets the raw representation of a channel reference or casts to int."},
    {"round(x)", MathOperation::Round, none, "Returns the whole number nearest to 'x'."},
    {"degtorad(x)", MathOperation::DegToRad, none, "Converts 'x' from degrees to radians."},
    {"radtodeg(x)", MathOperation::RadToDeg, none, "Converts 'x' from radians to degrees."},
    {"max(x1 [, x2...,xN])", MathOperation::Max, none, "Returns the largest of the arguments."},
    {"min(x1 [, x2...,xN])", MathOperation::Min, none, "Returns the smallest of the arguments."},
    {"sgn(x)", MathOperation::Sgn, none, "Returns the sign of 'x': -1, 0 or 1."},
    {"mod(x, y)", MathOperation::Mod, none,
     "Returns the modulo of 'x / y'.\n"
     "For floating point values, this is the floating point remainder:\n"
     "r = numerator - quotient * denominator"},
    {"mask(nbits)", MathOperation::Mask, none, "Generates a bit mask that is 'nbits' bits wide (e.g. mask(4) == 0x000F)"},
    {"mask(nbits,shl)", MathOperation::Mask, none,
     "Generates a bit mask that is 'nbits' bits wide and shifted left 'shl' bits (e.g. mask(4, 4) == 0x00F0)"},
    {"combine(msb,lsb,lsb_bits)", MathOperation::Combine, none,
     "Combines 'msb' with 'lsb', which is 'lsb_bits' bits long.  Equivalent to (msb << lsb_bits) | (lsb & mask(lsb_bits))."},
    {"combine8(msb,lsb)", MathOperation::Combine8, none,
     "Combines 'msb' with 'lsb', which is 8 bits long.  Equivalent to combine(msb, lsb, 8)."},
    {"combine16(msb,lsb)", MathOperation::Combine16, none,
     "Combines 'msb' with 'lsb', which is 16 bits long.  Equivalent to combine(msb, lsb, 16)."},
    {"combine16_float32(msb,lsb)", MathOperation::Combine16Float32, none,
     "Combines the 'msb' and 'lsb' 16 bit quantities and re-interprets them as a 32 bit float.\n"
     "i.e. the 16bit raw values are already components of an IEEE 754-2008 32bit float.\n"
     "Note: this is different to real(x) which is a conversion."},
    {"reinterpret_float32(value)", MathOperation::ReinterpretFloat32, none,
     "Interprets the integer 'value' as an IEEE 754-2008 32bit float.\n"
     "Note: this is different to real(x) which is a conversion."},
    {"reinterpret_float64(value)", MathOperation::ReinterpretFloat64, none,
     "Interprets the integer 'value' as an IEEE 754-2008 64bit float.\n"
     "Note: this is different to real(x) which is a conversion."},
    {"reinterpret_int(value)", MathOperation::ReinterpretInt, none,
     "Interprets the raw value as a signed 64bit integer.\n"
     "Note: this is different to int(x) which is a conversion."},
    {"reinterpret_uint(value)", MathOperation::ReinterpretUInt, none,
     "Interprets the raw value as an unsigned 64bit integer.\n"
     "Note: this is different to uint(x) which is a conversion."},
    {"complement(value,nbits)", MathOperation::Complement, none,
     "Treat 'value' as a 2's complement number (signed integer) that is 'nbits' bits wide."},
    {"eswap16(value)", MathOperation::Eswap16, none, "Swaps the two bytes of a 16bit integer."},
    {"eswap32(value)", MathOperation::Eswap32, none, "Reverses the order of the four bytes of a 32bit integer."},
    {"eswap64(value)", MathOperation::Eswap64, none, "Reverses the order of the eight bytes of a 64bit integer."},
    {"bitrev8(value)", MathOperation::Bitrev8, none, "Reverses the order of the lowest 8 bits."},
    {"bitrev16(value)", MathOperation::Bitrev16, none, "Reverses the order of the lowest 16 bits."},
    {"bitrev32(value)", MathOperation::Bitrev32, none, "Reverses the order of the lowest 32 bits."},
    {"bitrev64(value)", MathOperation::Bitrev64, none, "Reverses the order of all 64 bits."},
    {"invalid()", MathOperation::Invalid, none, "Returns an invalid (NaN) value"},
    {"is_valid(expr)", MathOperation::IsValid, none, "Returns 'true' if the expression results in a valid (i.e. not NaN) value"},
    {"rational1(x, a, b, c, d)", MathOperation::Rational1, none,
     "Returns the result of the first order rational function: (a * x + b) / (c * x + d)."},
    {"near(x, tolerance)", MathOperation::Near, none, "Returns 'true' if 'x' is no further from zero than 'tolerance'."},
    {"not_near(x, tolerance)", MathOperation::NotNear, none, "Returns 'true' if 'x' is further from zero than 'tolerance'."},
    {"clamp(x, min, max)", MathOperation::Clamp, none, "Clamps 'value' to be within the range 'min' to 'max', inclusive."},
    {"can_decode_le(offset, nbits, w1, w2, w3, w4, words_bigendian)", MathOperation::CanDecodeLe, none,
     "Decode little endian (Intel) CAN signal from CAN message 16bit words (w1...w4).\n"
     "If 'words_bigendian' is nonzero then each word is byte swapped before decoding.\n"
     "XQ99 is big endian, XQ1 and XQ2 can have the word endian-ness selected in the setup.\n"
     "Results in a 64bit integer."},
    {"can_decode_be(offset, nbits, w1, w2, w3, w4, words_bigendian)", MathOperation::CanDecodeBe, none,
     "Decode big endian (Motorola) CAN signal from CAN message 16bit words (w1...w4).\n"
     "If 'words_bigendian' is nonzero then each word is byte swapped before decoding.\n"
     "XQ99 is big endian, XQ1 and XQ2 can have the word endian-ness selected in the setup.\n"
     "Results in a 64bit integer."},
    {"avg(value1 [,value2...,valueN])", MathOperation::Avg, none, "Take an average of the list of arguments"},
    {"avg_nonzero(value1 [,value2...,valueN])", MathOperation::AvgNonzero, none,
     "Take an average of the list of arguments, provided their value is not zero."},
    {"if(x, true_expr, false_expr)", MathOperation::If, none,
     "Returns the value of 'true_expr' if 'x' is true, otherwise returns 'false_expr'.\n"
     "Note that both 'true_expr' and 'false_expr' expressions will be evaulated,\n"
     "regardless of the value of 'x'."},
    {"usecs()", MathOperation::Usecs, time,
     "Returns the time since the start of the log of the current sample being evaluated,\n"
     "in microseconds (floating point)."},
    {"msecs()", MathOperation::Msecs, time,
     "Returns the time since the start of the log of the current sample being evaluated,\n"
     "in milliseconds (floating point)."},
    {"seconds()", MathOperation::Seconds, time,
     "Returns the time since the start of the log of the current sample being evaluated,\n"
     "in seconds (floating point)."},
    {"sample_pos()", MathOperation::SamplePos, time, "Returns the current sample position, the first sample being position 0."},
    {"sample_count()", MathOperation::SampleCount, time, "Returns the number of samples from the time-base channel for this script."},
    {"sample_count(channel)", MathOperation::SampleCount, time, "Returns the number of samples for the given channel."},
    {"rate_hz()", MathOperation::RateHz, time, "Returns the sample rate for the current channel in Hertz."},
    {"rate_hz(channel)", MathOperation::RateHz, time, "Returns the sample rate for the given channel in Hertz."},
    {"rate_seconds()", MathOperation::RateSeconds, time, "Returns the sample rate for the current channel in Seconds per sample."},
    {"rate_seconds(channel)", MathOperation::RateSeconds, time, "Returns the sample rate for the given channel in Seconds per sample."},
    {"metres_abs()", MathOperation::MetresAbs, distance,
     "Returns the current distance in metres, relative to the start of the data set."},
    {"lap()", MathOperation::Lap, laps, "Returns the current lap number, zero being the first/out lap."},
    {"lap_start_seconds()", MathOperation::LapStartSeconds, laps, "Returns the current lap start time in seconds."},
    {"lap_end_seconds()", MathOperation::LapEndSeconds, laps, "Returns the current lap end time in seconds."},
    {"lap_seconds()", MathOperation::LapSeconds, laps, "Returns the time since the start of the current lap, in seconds."},
    {"lap_start_metres()", MathOperation::LapStartMetres, lapDistance,
     "Returns the current lap start distance in metres, relative to the start of the data set."},
    {"lap_end_metres()", MathOperation::LapEndMetres, lapDistance,
     "Returns the current lap end distance in metres, relative to the start of the data set."},
    {"lap_metres()", MathOperation::LapMetres, lapDistance, "Returns the distance since the start of the current lap, in metres."},
    {"layer_seconds()", MathOperation::LayerSeconds, laps,
     "Returns the time since the start of the current layer, in seconds. If layers are not used in the maths channel, then this is equivalent to seconds()."},
    {"layer_metres()", MathOperation::LayerMetres, lapDistance,
     "Returns the distance since the start of the current layer, in metres.  If layers are not used in the maths channel, then this is equivalent to metres_abs()."},
    {"is_lap_start()", MathOperation::IsLapStart, laps, "Returns non-zero (true) if the sample is on a new lap from the last sample."},
    {"lap_duration_seconds()", MathOperation::LapDurationSeconds, laps, "Returns the duration of the lap at the current sample, in seconds."},
    {"lap_duration_seconds(lap)", MathOperation::LapDurationSeconds, laps,
     "Returns the duration of the given lap, in seconds.  0 is the out lap."},
    {"integrate(expr)", MathOperation::Integrate, order,
     "Integrate the expression 'expr' up until the current sample.\n"
     "Integrated with respect to time, in seconds.\n"
     "Uses a trapezoidal rule.\n"
     "Note that channel interpolation settings will not affect the result of this function unless the channel(s) being read are being resampled."},
    {"integrate(expr, reset)", MathOperation::Integrate, order,
     "Integrate the expression 'expr' up until the current sample.\n"
     "Integrated with respect to time, in seconds.\n"
     "Uses a trapezoidal rule.\n"
     "If 'reset' is 'true' then the integrator is reset to zero.\n"
     "If a floating point value is used as a reset, then the value must be 1 or greater to reset.\n"
     "Note that channel interpolation settings will not affect the result of this function unless the channel(s) being read are being resampled."},
    {"integrate_lap(expr)", MathOperation::IntegrateLap, order | Function::Laps,
     "Integrate the expression 'expr' up until the current sample.\n"
     "Integrated with respect to time, in seconds.\n"
     "Uses a trapezoidal rule.\n"
     "The integrator is reset at the lap start markers.\n"
     "Note that channel interpolation settings will not affect the result of this function unless the channel(s) being read are being resampled."},
    {"integrate_add(expr)", MathOperation::IntegrateAdd, order,
     "Integrate the expression 'expr' up until the current sample.\n"
     "Integrated with respect to time, in seconds.\n"
     "This version is a simple addition method that does not use the trapezoidal rule.\n"
     "Note that channel interpolation settings will not affect the result of this function unless the channel(s) being read are being resampled."},
    {"integrate_sum(expr)", MathOperation::IntegrateSum, order,
     "Summation of the expression 'expr' up until the current sample.\n"
     "Unlike the other integration functions, this does not take into account time, and simply adds samples.\n"
     "Note that channel interpolation settings will not affect the result of this function unless the channel(s) being read are being resampled."},
    {"derivative(expr)", MathOperation::Derivative, order,
     "Differentiate the expression 'expr'. Uses a default window size of 2 samples.\n"
     "Note that channel interpolation settings will not affect the result of this function unless the channel(s) being read are being resampled."},
    {"derivative(expr, window)", MathOperation::Derivative, order,
     "Differentiate the expression 'expr'. 'window' refers to the number of samples either side of the current sample that should be included in calculating the tangent as a regression line between the points.  A window of zero just uses the previous sample.\n"
     "Note that channel interpolation settings will not affect the result of this function unless the channel(s) being read are being resampled."},
    {"delta(expr)", MathOperation::Delta, order, "First difference for the expression 'expr' (equivalent to (expr) - prev(expr))."},
    {"abs_delta(expr)", MathOperation::AbsDelta, order,
     "Absolute first difference for the expression 'expr' (equivalent to abs((expr) - prev(expr)))."},
    {"declick(expr, threshold, max_width)", MathOperation::Declick, order,
     "De-click the expression 'expr'. 'threshold' is the minimum derivative to identify a click. 'max_width' is the maximum number of samples that a click may be.  A click is identified as having leading and trailing edges with an absolute derivatives that are each larger than 'threshold'."},
    {"declick_if(expr, condition)", MathOperation::DeclickIf, order,
     "De-click the expression 'expr'.\n"
     "Interpolates over areas where 'condition' is 'true'.  If the condition is 'true' at the start of the log, the first valid sample is repeated backwards."},
    {"prev(expr)", MathOperation::Prev, order, "Returns the value of the expression for the previous sample."},
    {"prev()", MathOperation::Prev, order, "Returns the value of 'this' channel at the previous sample."},
    {"at_sample(expr, sample)", MathOperation::AtSample, order, "Returns the value of the expression for the given sample."},
    {"at_seconds(expr, seconds)", MathOperation::AtSeconds, order,
     "Returns the value of the expression for the given time, in seconds."},
    {"at_seconds_lerp(expr, seconds)", MathOperation::AtSecondsLerp, order,
     "Returns the value of the expression for the given time, in seconds with linear interpolation."},
    {"filter_lp(expr, hz)", MathOperation::FilterLp, filter, "Windowed sinc lowpass (linear phase). Uses a Blackman window function."},
    {"filter_lp(expr, hz, taps)", MathOperation::FilterLp, filter,
     "Windowed sinc lowpass (linear phase). Uses a Blackman window function. 'taps' defines the size of the filter kernel."},
    {"filter_hp(expr, hz)", MathOperation::FilterHp, filter,
     "Windowed sinc highpass (linear phase). Uses a Blackman window function. "},
    {"filter_hp(expr, hz, taps)", MathOperation::FilterHp, filter,
     "Windowed sinc highpass (linear phase). Uses a Blackman window function. 'taps' defines the size of the filter kernel."},
    {"filter_bs(expr, a_hz, b_hz)", MathOperation::FilterBs, filter,
     "Windowed sinc bandstop filter (linear phase). Uses a Blackman window function. "},
    {"filter_bs(expr, a_hz, b_hz, taps)", MathOperation::FilterBs, filter,
     "Windowed sinc bandstop filter (linear phase). Uses a Blackman window function. 'taps' defines the size of the filter kernel."},
    {"filter_bp(expr, a_hz, b_hz)", MathOperation::FilterBp, filter,
     "Windowed sinc bandpass filter (linear phase). Uses a Blackman window function. "},
    {"filter_bp(expr, a_hz, b_hz, taps)", MathOperation::FilterBp, filter,
     "Windowed sinc bandpass filter (linear phase). Uses a Blackman window function. 'taps' defines the size of the filter kernel."},
    {"filter_gaussian(expr)", MathOperation::FilterGaussian, filter, "Gaussian (bell shaped) smoothing filter.  Defaults to 5 taps."},
    {"filter_gaussian(expr, taps)", MathOperation::FilterGaussian, filter,
     "Gaussian (bell shaped) smoothing filter. 'taps' defines the size of the filter kernel."},
    {"filter_avg(expr)", MathOperation::FilterAvg, filter, "Averaging filter.  Defaults to 5 taps."},
    {"filter_avg(expr, taps)", MathOperation::FilterAvg, filter,
     "Averaging filter. 'taps' defines the number of samples to average over."},
    {"gps_haversine_metres(lon1, lat1, lon2, lat2)", MathOperation::GpsHaversineMetres, none,
     "Distance between two geodetic points, using the Haversine formula (spherical model).\n"
     "Expects latitudes and longitudes in radians.\n"
     "Uses the Authalic radius of the earth (6371072 metres)."},
    {"gps_haversine_delta(lon, lat, limit)", MathOperation::GpsHaversineDelta, order,
     "Distance traveled since the last sample, in metres, using the Haversine formula.\n"
     "The limit parameter specifies a maximum delta value that will be returned.\n"
     "If the maximum delta is exceeded, this function returns zero.\n"
     "Expects latitudes and longitudes in radians.\n"
     "Uses the Authalic radius of the earth (6371072 metres)."},
    {"noise(x)", MathOperation::Noise, none,
     "Simple parameterized noise function.  Always returns the same value for the supplied 32bit integer 'x' value. Outputs a real number ranging from -1 to 1."},
    {"noise_gaussian(x)", MathOperation::NoiseGaussian, none,
     "Parameterized Gaussian noise function.  Always returns the same value for the supplied 32bit integer 'x' value. Outputs a real number with mean of 0 and standard deviation of 1."},
    {"g_correct_x(x, y, z, cx, cy, cz, r)", MathOperation::GCorrectX, none,
     "Returns the X component of 3 Axis G sensor correction.  x,y,z are the input G readings, cx,cy,cz are the values at rest, r is an angle, in radians, to rotate the x-y plane following aligment.  Applies a 3d rotation from [cx,cy,cz] to [0,0,1], followed by a rotation of 'r' radians round the axis [0,0,1]."},
    {"g_correct_y(x, y, z, cx, cy, cz, r)", MathOperation::GCorrectY, none,
     "Returns the Y component of 3 Axis G sensor correction.  x,y,z are the input G readings, cx,cy,cz are the values at rest, r is an angle, in radians, to rotate the x-y plane following aligment.  Applies a 3d rotation from [cx,cy,cz] to [0,0,1], followed by a rotation of 'r' radians round the axis [0,0,1]."},
    {"g_correct_z(x, y, z, cx, cy, cz, r)", MathOperation::GCorrectZ, none,
     "Returns the Z component of 3 Axis G sensor correction.  x,y,z are the input G readings, cx,cy,cz are the values at rest, r is an angle, in radians, to rotate the x-y plane following aligment.  Applies a 3d rotation from [cx,cy,cz] to [0,0,1], followed by a rotation of 'r' radians round the axis [0,0,1]."},
    {"layer(expr1) expr2", MathOperation::None, none,
     "Sets the layer scope to <expr1> for the expression <expr2>.  Allows calculation of differences between layers.  See the help for more info.  Layer indices are 1-based; layer(1) refers to the main layer."},
};
// clang-format on

/// Returns the number of arguments in a signature. "..." stands for any number.
int countArguments(std::string_view signature) {
    // The first position after the parenthesis. In "pow(x, y)" the '(' is at 3 and the ')' at 8,
    // so `start` is 4 and the arguments are the 4 characters "x, y". A signature needs its '(':
    // without one, `npos + 1` wraps to 0, and the name would be counted as an argument.
    const size_t start = signature.find('(') + 1;
    // Ends at the first ')', so what follows the list doesn't count: "layer(expr1) expr2" has one
    // argument. For the same reason, the arguments in a signature can't contain parentheses
    // themselves.
    const std::string_view arguments = signature.substr(start, signature.find(')') - start);
    // Has to come before the commas are counted. The arguments of "max(x1 [, x2...,xN])" contain
    // two commas and would otherwise give 3, and a call with two or five values would not fit. The
    // dots say nothing about the fewest arguments, so that number isn't kept here.
    if (arguments.find("...") != std::string_view::npos) return Function::anyCount;
    // There is one argument more than there are commas, except in an empty list: "usecs()" gives
    // 0, "abs(x)" gives 1, and "clamp(x, min, max)" with its two commas gives 3. The list has to
    // be really empty for 0, as even a space between the parentheses would count as an argument.
    return arguments.empty() ? 0 : 1 + int(std::ranges::count(arguments, ','));
}

// Serves both tables, the main one and `comparisonsOfDevices`, so their signatures follow the same
// rules. The result is shared and constant: the list for displays can hold the same object as the
// list for logs, and neither can change it for the other.
MathFunctionPtr makeFunction(const Entry& entry) {
    const std::string_view signature = entry.signature;
    // The values go by position, so their order has to follow that of `MathFunction`. The name is
    // everything before the first '(', and a space in front of it would become part of the name,
    // so that `findBuiltIn` would no longer find the function. The help is translated at this
    // point, once for each row, since both lists are built only once.
    return std::make_shared<const Function>(
        Function{signature.substr(0, signature.find('(')), countArguments(signature), signature,
                 quor::translate(entry.help), entry.needs, true, entry.operation});
}

// Refers to a row of `entries` instead of repeating its signature, help and operation, which
// therefore are written down only once. It takes both fields to do so, as a name alone can stand
// for several rows.
struct DeviceFunction {
    const char* name;
    // Has to be the number that `countArguments` gets from the signature, and not one that a call
    // could have. `max` and `min` have dots in theirs, so they are listed with `anyCount`; a 2
    // would match no row, although a call with two values is fine.
    int argumentCount;
};
// Each pair needs a row in `entries` with the same name and count. The order here is also the
// order in the list for displays. `near` and `not_near` are missing on purpose, since their rows
// in `entries` have two arguments and another meaning, and `clamp` is added separately after them.
// Names such as `gt`, which `AstBuilder` accepts in calls too, aren't offered in this list.
constexpr DeviceFunction namesForDevices[] = {
    {"abs", 1},
    {"sin", 1},
    {"cos", 1},
    {"tan", 1},
    {"asin", 1},
    {"acos", 1},
    {"atan", 1},
    {"pow", 2},
    {"exp", 1},
    {"ln", 1},
    {"log10", 1},
    {"sqr", 1},
    {"sqrt", 1},
    {"sgn", 1},
    {"max", Function::anyCount},
    {"min", Function::anyCount},
};
/// In scripts for displays, these functions compare two values. In scripts for logs, they compare one value
/// with zero.
constexpr Entry comparisonsOfDevices[] = {
    {"near(a, b, tolerance)", MathOperation::None, none,
     "Returns 1 if 'a' and 'b' differ by no more than 'tolerance', otherwise 0."},
    {"not_near(a, b, tolerance)", MathOperation::None, none,
     "Returns 1 if 'a' and 'b' differ by more than 'tolerance', otherwise 0."},
};

// Gives out the pointer from the list for logs, so that both lists share one function object. A
// matching row has to exist, because the result of the search is used without a test for the end.
// Whoever renames a function in `entries`, or changes its arguments, has to change
// `namesForDevices` or the search for `clamp` along with it.
MathFunctionPtr findBuiltIn(const quor::String& name, int argumentCount) {
    // Builds the list for logs first, if nothing has asked for it yet. The search goes through the
    // rows one by one, which is cheap enough, as it runs only while the list for displays is
    // built: 17 times in all.
    return *std::ranges::find_if(builtInFunctions().rows(), [&](const MathFunctionPtr& function) {
        // The count selects the form: for a name with two rows, such as `filter_avg`, 1 finds
        // "filter_avg(expr)" and 2 finds "filter_avg(expr, taps)". By the name alone, the first
        // row in the table would win.
        return function->name == name && function->argumentCount == argumentCount;
    });
}

} // namespace

// The caller gets a reference to the one list, and doesn't own it. It stays valid until the
// program's statics are destroyed, so it can be kept, but not used from the destructor of a static
// that outlives it.
const MathFunctionModel& builtInFunctions() {
    // C++ runs the initialiser of a local static once, even if several threads make the first call
    // together: the others wait until the list is complete. If it throws, the next call tries
    // again. The pointer is to a constant model, so the list can only be filled inside the lambda.
    static const std::unique_ptr<const MathFunctionModel> functions = [] {
        auto model = std::make_unique<MathFunctionModel>();
        // Keeps the order of the table, so the forms of a function that are neighbours there, like
        // "derivative(expr)" and "derivative(expr, window)", are neighbours in the list too.
        for (const Entry& entry : entries) model->append(makeFunction(entry));
        return model;
    }();
    return *functions;
}

// Builds its list once, like `builtInFunctions`, but shares the ownership with its callers. The
// static keeps a share of its own, so the list survives when the last caller lets go of it, and
// each call returns the same one. It has 19 rows: 16 by name, two comparisons and `clamp`. As
// `findBuiltIn` calls `builtInFunctions` during the initialisation, that function must not call
// this one in turn, since C++ doesn't allow a static's initialisation to be entered again.
std::shared_ptr<const MathFunctionModel> deviceFunctions() {
    static const std::shared_ptr<const MathFunctionModel> functions = [] {
        auto model = std::make_shared<MathFunctionModel>();
        for (const auto& [name, count] : namesForDevices) model->append(findBuiltIn(name, count));
        // These are made anew, as a search for their names would find only the forms with two
        // arguments. Their three arguments are what the emulations of the same names in
        // `AstBuilder` expect, which compute them without a `MathOperation`: near(10, 7, 3) takes
        // |10 - 7| - 3 = 0, which isn't positive, and gives 1.
        for (const Entry& entry : comparisonsOfDevices) model->append(makeFunction(entry));
        // Shares the function from the list for logs, since `clamp` has the same three arguments
        // in both kinds of scripts. Being appended here, it comes last in the list, after the
        // comparisons.
        model->append(findBuiltIn("clamp", 3));
        return model;
    }();
    return functions;
}

} // namespace qtr
