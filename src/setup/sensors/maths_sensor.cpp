#include "setup/sensors/maths_sensor.h"

#include "setup/store/ids.h"

quor::String getMathScript(const ValueInterface& sensor) {
    const quor::String script = sensor.getString(VID_MATH_FUNCTION_SRC);
    return script.empty() ? sensor.getString(VID_LONG_VARSTR) : script;
}
