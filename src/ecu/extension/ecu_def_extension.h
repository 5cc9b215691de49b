#pragma once

#include <functional>
#include <set>
#include <string_view>

#include "ecu/extension/connector.h"
#include "ecu/extension/function_templates.h"
#include "ecu/extension/option_filter.h"
#include "framework/base/guarded_object.h"
#include "framework/serial/parsers/reporter.h"

namespace quorcom {

class Qin;
enum class PinKind;

/// Everything that the extension texts of a calibration declare. A text can add records, and can change
/// records of earlier texts by their ids. Use an extension only in the thread of its definition.
class EcuDefExtension {
  public:
    enum class Acquisition { Immediate, Background, Disabled };
    struct DefaultPin {
        edx::Size size{1, 1};
        edx::Shape shape = edx::Shape::Circle;
    };

    /// The texts can test the version and the objects of the definition, which may be null.
    explicit EcuDefExtension(Qin* definition);
    EcuDefExtension(const EcuDefExtension&) = delete;
    ~EcuDefExtension();

    // Errors are added to `messages`. Both functions return true if no text has had an error so far.

    /// The name is used in messages. It has to be an absolute path if the text has relative includes.
    bool readBuffer(std::string_view text, const quor::String& name);
    bool readFile(const quor::String& path);

    /// Gives the definition's objects their descriptions for as long as the extension exists.
    void attachToDefinition() const;

    Qin* definition() const;
    const OptionFilter& filterFor(PinKind kind) const;

    // Return the first pin with this number, or null.

    const edx::Pin* findPinByA2d(int number) const;
    const edx::Pin* findPinBySwitch(int number) const;
    const edx::Pin* findPinByPwm(int number) const;
    const edx::Pin* findPinByOutPin(int number) const;

    std::set<std::string> ecuFamily;
    std::optional<Acquisition> defaultAcquisition;
    DefaultPin defaultPin;
    edx::RecordList<edx::Connector> connectors;
    edx::RecordList<edx::Timer> timers;
    edx::RecordList<edx::Switch> switches;
    edx::RecordList<edx::A2D> a2ds;
    edx::RecordList<edx::PWM> pwms;
    edx::RecordList<edx::SystemConstant> systemConstants;
    OptionFilter switchInputs, a2dOptions, pwmOptions, outPinOptions, timerOptions;
    std::vector<edx::Extend> extends;
    edx::RecordList<edx::Function> functions;
    edx::RecordList<edx::FunctionTemplate> functionTemplates;
    /// The declared functions, and the instances of templates.
    edx::FunctionList allFunctions;
    quor::parsers::ListReporter messages;
    /// In the order of reading.
    quor::StringList includedFiles;

  private:
    void finishReading();
    void syncPinPullup(edx::Pin& pin);
    const edx::Pin* findPin(const std::function<bool(const edx::Pin&)>& isMeant) const;

    quor::GuardedPtr<Qin> extended;
};

} // namespace quorcom
