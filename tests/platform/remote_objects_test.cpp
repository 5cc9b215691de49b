/*
 * Checks objects that a program offers on the D-Bus session bus, with the command line tool gdbus
 * as the caller. A test describes objects by their methods and properties, whose handlers get a
 * `RemoteCall` and answer it or let it fail, at once or later. The client's printed output is then
 * compared, so values pass through the bus in both directions. Other cases add and remove objects
 * during calls and read the description that tools see.
 */
#include "platform/remote_objects.h"

#include "support/session_bus.h"
#include "support/ui_thread.h"

using platform::RemoteCall;
using platform::RemoteObject;
using platform::RemoteObjects;

namespace {

class Remote : public WithSessionBus<UiThread> {
  protected:
    std::string outputOfClient(const std::string& command) {
        // The fixed locale keeps the messages of the tools in English and lets them print UTF-8.
        return WithSessionBus::outputOfClient("org.test.Program", "export LC_ALL=C.UTF-8; " + command);
    }
    // The arguments become part of a shell command, so callers must quote them for the shell as
    // well as for gdbus.
    std::string call(const std::string& method, const std::string& arguments = {},
                     const char* path = "/test") {
        return outputOfClient(std::string("gdbus call --session --dest org.test.Program --object-path ") +
                              path + " --method " + method + " " + arguments);
    }

    static void echo(const RemoteCall& call) { call.answer(call.arguments()); }

    static RemoteObject object(std::string path, std::vector<platform::RemoteMethod> methods,
                               std::vector<platform::RemoteProperty> properties = {}) {
        return {std::move(path), "org.test.Interface", std::move(methods), std::move(properties)};
    }
};

} // namespace

TEST_F(Remote, ExchangesValuesOfAllTypes) {
    std::vector<platform::RemoteArgument> types;
    for (const char* type : {"s", "b", "i", "u", "x", "t", "d", "o", "as", "a{sv}", "v"})
        types.push_back({type});
    // The same list declares what goes in and what comes out, so the echo has to convert each type
    // both ways.
    const RemoteObjects program("org.test.Program", {object("/test", {{"Echo", types, echo, types}})});
    // The `--` keeps -5 from being read as an option. 4000000000 is too large for a signed 32-bit
    // number and 18000000000000000000 for a signed 64-bit one. The byte 7 inside the dictionary
    // comes back as a plain 32-bit 7, and the entries keep their order, 'b' before 'a'.
    EXPECT_EQ(call("org.test.Interface.Echo",
                   R"(-- "'Öl'" true -5 4000000000 -5000000000 18000000000000000000 0.1 /a/b "['a', 'b']" )"
                   R"("{'b': <'x'>, 'a': <@y 7>}" "<{'nested': <true>}>")"),
              "('Öl', true, -5, uint32 4000000000, int64 -5000000000, uint64 18000000000000000000, "
              "0.10000000000000001, objectpath '/a/b', ['a', 'b'], {'b': <'x'>, 'a': <7>}, "
              "<{'nested': <true>}>)\n");
}

TEST_F(Remote, TellsCallersWhatWentWrong) {
    // The byte FF isn't valid UTF-8, which D-Bus demands of strings, yet the readable part of the
    // message must arrive.
    const auto refuse = [](const RemoteCall& call) { call.fail("org.test.Error.Busy", "Not now\xFF"); };
    const auto throwError = [](const RemoteCall&) { throw std::runtime_error("No disk"); };
    // A call that is dropped without an answer must still end in an error, or the client would
    // wait until its time runs out.
    const auto forget = [](const RemoteCall&) {};
    // The method declares a string, so answering with a boolean has to reach the client as a
    // failure.
    const auto answerWrongly = [](const RemoteCall& call) { call.answer({{true}}); };
    const RemoteObjects program("org.test.Program",
                                {object("/test", {{"Refuse", {}, refuse},
                                                  {"Throw", {}, throwError},
                                                  {"Forget", {}, forget},
                                                  {"AnswerWrongly", {}, answerWrongly, {{"s"}}}})});
    const std::string failed = "GDBus.Error:org.freedesktop.DBus.Error.Failed: ";
    EXPECT_NE(call("org.test.Interface.Refuse").find("GDBus.Error:org.test.Error.Busy: Not now"),
              std::string::npos);
    EXPECT_NE(call("org.test.Interface.Throw").find(failed + "No disk"), std::string::npos);
    EXPECT_NE(call("org.test.Interface.Forget").find(failed), std::string::npos);
    EXPECT_NE(call("org.test.Interface.AnswerWrongly").find(failed), std::string::npos);
}

TEST_F(Remote, HasPropertiesThatMayFail) {
    int32_t speed = 3;
    const auto read = [&](const RemoteCall& call) { call.answer({{speed}}); };
    // A property is written by a call whose first argument is the new value, and read by a call
    // that answers with one value.
    const auto write = [&](const RemoteCall& call) {
        speed = std::get<int32_t>(call.arguments().at(0).content);
        call.answer();
    };
    const auto fail = [](const RemoteCall& call) { call.fail("org.test.Error.Busy", "Not now"); };
    const RemoteObjects program("org.test.Program",
                                {object("/test", {}, {{"Speed", "i", read, write}, {"Broken", "s", fail}})});
    const std::string properties = "org.freedesktop.DBus.Properties.";
    EXPECT_EQ(call(properties + "Set", "org.test.Interface Speed '<7>'"), "()\n");
    EXPECT_EQ(call(properties + "Get", "org.test.Interface Speed"), "(<7>,)\n");
    // A property that can't be read is left out here and doesn't spoil the others.
    EXPECT_EQ(call(properties + "GetAll", "org.test.Interface"), "({'Speed': <7>},)\n");
    EXPECT_NE(call(properties + "Get", "org.test.Interface Broken").find("org.test.Error.Busy"),
              std::string::npos);
    // `Broken` has no handler for writing, so setting it is refused.
    EXPECT_NE(call(properties + "Set", "org.test.Interface Broken \"<'x'>\"").find("Error"),
              std::string::npos);
}

TEST_F(Remote, AnswersLaterAndServesOthersMeanwhile) {
    std::optional<RemoteCall> waiting;
    // The copy outlives the handler and keeps the call open until `release` answers it.
    const auto wait = [&](const RemoteCall& call) { waiting = call; };
    const auto release = [&](const RemoteCall& call) {
        waiting.value().answer({{std::string("done")}});
        call.answer();
    };
    const RemoteObjects program("org.test.Program",
                                {object("/test", {{"Wait", {}, wait, {{"s"}}}, {"Release", {}, release}})});
    const std::string gdbus = "gdbus call --session --dest org.test.Program --object-path /test --method ";
    // `Wait` runs in the background and may arrive after `Release`. In that case `value()` throws,
    // the client fails and the loop tries again. The last `wait` lets the background client print
    // its answer before the shell ends.
    EXPECT_EQ(outputOfClient(gdbus + "org.test.Interface.Wait & until " + gdbus +
                             "org.test.Interface.Release > /dev/null 2>&1; do :; done; wait"),
              "('done',)\n");
}

TEST_F(Remote, AddsAndRemovesObjectsWhileItIsCalled) {
    std::vector<std::string> left;
    std::string client;
    // Declared before the handlers because they use the program that is created after them.
    std::unique_ptr<RemoteObjects> program;
    const auto end = [&](const RemoteCall& call) {
        // This removes the object whose method is just running, and the call must still be
        // answerable afterwards.
        program->remove("/child");
        call.answer();
    };
    const auto make = [&](const RemoteCall& call) {
        client = call.client();
        program->add(object("/child", {{"End", {}, end}}));
        call.answer({{std::string("/child")}});
    };
    program = std::make_unique<RemoteObjects>("org.test.Program",
                                              std::vector{object("/test", {{"Make", {}, make, {{"o"}}}})},
                                              [&](const std::string& name) { left.push_back(name); });
    EXPECT_EQ(call("org.test.Interface.Make"), "(objectpath '/child',)\n");
    // Each gdbus process has its own connection, so the caller of `Make` leaves the bus when it
    // exits. The loop has to turn for the program to hear of it.
    EXPECT_TRUE(runUntil([&] { return g_main_context_iteration(nullptr, false), !left.empty(); }));
    EXPECT_EQ(left, std::vector{client});
    EXPECT_EQ(call("org.test.Interface.End", {}, "/child"), "()\n");
    EXPECT_NE(call("org.test.Interface.End", {}, "/child").find("Error"), std::string::npos);
}

TEST_F(Remote, DescribesItselfToTools) {
    const RemoteObjects program(
        "org.test.Program",
        {object("/test",
                {{"Open", {{"s", "path"}}, echo, {{"s", "result"}}, "Opens <it> & says \"what\"."}})});
    const std::string description = outputOfClient(
        "gdbus introspect --session --dest org.test.Program --object-path /test --xml | "
        "xmllint --xpath 'concat(//method[@name=\"Open\"]/annotation/@value, "
        "//method[@name=\"Open\"]/arg/@name)' -");
    // The text holds characters that XML must escape, and xmllint turns them back. Of the two
    // argument names, `concat` takes the first, "path".
    EXPECT_EQ(description, "Opens <it> & says \"what\".path\n");
}
