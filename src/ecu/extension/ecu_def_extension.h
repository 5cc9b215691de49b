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

/// All that the extension texts of a calibration declare, and only they change. Each text adds to those
/// before, and amends their records where it has the same ids. It belongs to the thread of its definition.
class EcuDefExtension {
  public:
    enum class Acquisition { Immediate, Background, Disabled };
    struct DefaultPin {
        edx::Size size{1, 1};
        edx::Shape shape = edx::Shape::Circle;
    };

    /// Texts may ask for the definition's version and objects. It may be null.
    explicit EcuDefExtension(Qin* definition);
    EcuDefExtension(const EcuDefExtension&) = delete;
    ~EcuDefExtension();

    // What is wrong in a text goes to `messages`, and what was read before it stays. Both answer whether no
    // text so far had anything wrong.

    /// The name stands in messages. Relative includes need it to be an absolute path.
    bool readBuffer(std::string_view text, const quor::String& name);
    bool readFile(const quor::String& path);

    /// Gives the definition's objects their descriptions, for as long as it lives, and lets them ask anew
    /// which pins they select.
    void attachToDefinition() const;

    Qin* definition() const;
    const OptionFilter& filterFor(PinKind kind) const;

    // The first pin of that number, or null.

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
    /// The declared ones, and the instances of templates.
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
