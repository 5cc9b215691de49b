#pragma once

#include <map>
#include <memory>

#include "framework/base/signal.h"
#include "framework/base/string.h"

struct QtrChannelValues {
    bool beacon = false;
    std::map<quor::String, double> channels; ///< by their names
};

/// Listens to the data-analysis program, which tells the values at its cursor. Its only message has the
/// number 0 and a text such as {"bcn": false, "cd": [{"n": "RPM", "v": 3500}]}. Belongs to the UI thread.
class QtrTelemetry final : public quor::GuardedObject {
  public:
    static constexpr const char* pipeName = "QuorTRChannelDataServer";

    QtrTelemetry();
    ~QtrTelemetry() override;

    /// All values that have come so far. No slot may disconnect.
    const quor::Signal<const QtrChannelValues&> valuesChanged;

    /// Tells the user why it fails, and answers false then.
    bool connect();
    void disconnect();
    /// The other program may hang up, and so does this one after a message that it can't take.
    bool isConnected() const;

  private:
    class Client;

    void takeValues(const std::string& json);

    QtrChannelValues values;
    std::unique_ptr<Client> client;
};
