/*
 * Receives channel values as JSON from another program on this computer and passes them to the
 * slots of `valuesChanged`. `connect` creates a `Client`, which owns the connection and hands the
 * text of each message to `takeValues`. That merges the text into `values` and emits them.
 * Failures while connecting are shown to the user; later errors that reach the I/O context are
 * logged and close the connection, but the `Client` stays until `disconnect` or the next
 * `connect`.
 */
#include "sim/feed/qtr_telemetry.h"

#include "framework/base/log.h"
#include "framework/base/narrow_cast.h"
#include "framework/base/numbers.h"
#include "framework/base/product.h"
#include "framework/base/translate.h"
#include "framework/serial/json/json_value.h"
#include "framework/services/framed_messages.h"
#include "framework/services/ui_io_context.h"
#include "widgets/dialogs/message_box.h"

using quor::JsonValue;
using quor::String;
using quor::translate;

namespace {

constexpr const char* serverName = "Quor Trace";

// Accepts the state as text, number or boolean. Missing or unreadable states count as off, but a
// number other than 0 or 1 throws.
bool isBeaconOn(const JsonValue* value) {
    if (!value) return false;
    if (value->string()) return quor::parseNumber<bool>(*value->string()).value_or(false);
    if (!value->number()) return value->boolean() && *value->boolean();
    const double number = value->number()->toDouble();
    if (number != 0 && number != 1) throw quor::narrow_cast_error("Converting the beacon's state");
    return number == 1;
}

void showConnectFailure(int code) {
    // Both codes mean that nobody listens at the other end, so the user is told that the program
    // isn't running.
    const bool isAbsent =
        code == int(std::errc::no_such_file_or_directory) || code == int(std::errc::connection_refused);
    const String reason = isAbsent ? translate("%0 isn't running on this computer.").arg(serverName).text()
                                   : quor::systemErrorText(code);
    String text = translate("Failed to connect\n\n%0").arg(reason);
    if (code == int(std::errc::permission_denied)) {
        text += translate(
                    "\n\nIf %0 is running in administrator mode then you will need to run\n%2 with "
                    "elevated permissions or update %0 to version 4.01.89+.")
                    .arg(serverName)
                    .arg(quor::product::title)
                    .text();
    }
    showErrorMessageBox(text);
}

} // namespace

class QtrTelemetry::Client final : private Message::Handler {
  public:
    explicit Client(QtrTelemetry& owner)
        : owner(owner),
          io([this] { return quor::UiIoContext::Watch{connection.descriptor()}; },
             [this](const std::exception& error) {
                 quor::logging::Log::writeError("QtrTelemetry exception: ", error.what());
                 // Closes the connection but keeps the object, which is being used here. `isOpen`
                 // then tells the owner about it.
                 connection.close();
             }),
          connection(Message::connectTo(io.get(), pipeName), *this) {
        // The watch function reads the descriptor of `connection`, which exists only from here on.
        io.wake();
    }

    ~Client() override { io.wake(); }

    bool isOpen() const { return connection.isOpen(); }

  private:
    void handleMessage(Message::Record& record) override {
        if (record.id() != 0) throw std::runtime_error("Unknown message ID");
        owner.takeValues(record.readString());
    }

    QtrTelemetry& owner;
    // Has to be declared before `connection`, which is constructed with this context and must be
    // destroyed before it.
    quor::UiIoContext io;
    Message::Connection connection;
};

QtrTelemetry::QtrTelemetry() = default;
QtrTelemetry::~QtrTelemetry() = default;

bool QtrTelemetry::connect() {
    // The old client goes first, so after a failed attempt `isConnected` returns false even if
    // there was a connection before.
    disconnect();
    try {
        client = std::make_unique<Client>(*this);
        return true;
    } catch (const boost::system::system_error& error) {
        showConnectFailure(error.code().value());
    } catch (const std::system_error& error) {
        // Boost's system_error isn't derived from the one in std, so both need a handler.
        showConnectFailure(error.code().value());
    }
    return false;
}

void QtrTelemetry::disconnect() {
    client.reset();
}

bool QtrTelemetry::isConnected() const {
    return client && client->isOpen();
}

void QtrTelemetry::takeValues(const std::string& json) {
    const quor::JsonParseResult parsed = JsonValue::parse(json);
    // Text that can't be parsed changes nothing.
    if (!parsed) return;
    // Stored even if the text has no channels. In that case nothing is emitted, and slots learn of
    // the new state with the next channel value.
    values.beacon = isBeaconOn(parsed.object.find("bcn"));
    const JsonValue* const listed = parsed.object.find("cd");
    if (!listed || !listed->array()) return;
    bool hasValues = false;
    for (const JsonValue& each : *listed->array()) {
        if (!each.object()) continue;
        const JsonValue* const name = each.object()->find("n");
        const JsonValue* const value = each.object()->find("v");
        if (!name || !name->string() || !value || !value->number()) continue;
        // Channels that this text doesn't mention keep their last values, so a text with only
        // "RPM" still emits all the others.
        values.channels[String(*name->string())] = value->number()->toDouble();
        hasValues = true;
    }
    if (hasValues) valuesChanged.emit(values);
}
