/*
 * Sets up a channel to be computed from a stored formula, whose script, name and range go into the
 * channel info and a private copy of its sensor.
 */
#include "logdata/channels/stored_maths.h"

#include "logdata/channels/log_channel_info.h"
#include "setup/sensors/maths_sensor.h"

namespace qtr {

void applyTo(const MathOperatorList& formula, LogChannelInfo& info) {
    // Building the script can throw, so it comes before anything in `info` is changed.
    info.script = formula.scriptTextFromTree();
    info.name = formula.name;
    info.hasOwnData = true;
    info.hasRawLayout = false;
    info.setDoubleLayout();
    info.autoRange = formula.autoRange;

    const quor::RCPtr<LogSensorInfo> sensor = info.ensureSensor().clone(); // others may share the sensor
    sensor->dataType = quor::TaggedNumber::Double;
    sensor->sampleSize = sizeof(double);
    sensor->minimum = formula.low;
    sensor->maximum = formula.high;
    info.setSensor(sensor);
    info.rangeFromSensor();
}

void configureMathsChannel(const SetupItemAdaptor& item, LogChannelInfo& info) {
    applyTo(loadMathChannel(item), info);
}

} // namespace qtr
