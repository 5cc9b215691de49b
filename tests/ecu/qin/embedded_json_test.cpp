#include "ecu/qin/embedded_json.h"

#include <gtest/gtest.h>

using namespace std::string_literals;

TEST(EmbeddedJson, IsFoundByItsName) {
    const std::pair<std::string, std::string> cases[] = {
        {"\0\xFF{x\1{\"Name\":\"A}\",\"V\":[1]}\0rest"s, R"({"Name":"A}","V":[1]})"},
        {R"({"Outer":{"Name":"B"}})", R"({"Name":"B"})"},
        {R"({"Name":?} "Name": {"Name":"C"})", R"({"Name":"C"})"},
        {R"({"Name":"D")", ""},
        {R"("Name":"E"})", ""},
    };
    for (const auto& [bytes, expected] : cases) {
        const auto found = quorcom::findNamedJsonObject(bytes);
        EXPECT_EQ(found ? found->toText() : "", expected);
    }
}
