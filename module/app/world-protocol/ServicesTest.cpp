/*
 * Compares the calls declared in `Services.inc` with the schema that protobuf has compiled in.
 * Both are turned into lists of `Row`, one by walking the file's services, the other by including
 * the list under different macros. They must agree in paths, message names, streaming and order,
 * so a call changed on one side only fails here.
 */
#include "module/app/world-protocol/Services.h"

#include <gtest/gtest.h>

#include "module/app/world-protocol/qw.pb.h"

namespace {

struct Row {
    std::string path, request, response;
    bool stream;
    friend bool operator==(const Row&, const Row&) = default;
    // Lets a failed comparison print readable rows.
    friend std::ostream& operator<<(std::ostream& out, const Row& row) {
        return out << row.path << ' ' << row.request << ' ' << row.response << ' ' << row.stream;
    }
};

template <typename Call>
Row Of(const Call& call, bool stream) {
    return {call.path, Call::Request::descriptor()->name(), Call::Response::descriptor()->name(),
            stream};
}

}  // namespace

TEST(Services, AreThoseOfTheSchema) {
    std::vector<Row> declared;
    const auto& file = *qwpb::DivisionEvent::descriptor()->file();
    for (int i = 0; i < file.service_count(); ++i) {
        for (int j = 0; j < file.service(i)->method_count(); ++j) {
            // A call counts as a stream when the client may send many requests, however many
            // responses it gets.
            const auto& call = *file.service(i)->method(j);
            declared.push_back({"/" + call.service()->full_name() + "/" + call.name(),
                                call.input_type()->name(), call.output_type()->name(),
                                call.client_streaming()});
        }
    }
    std::vector<Row> rows = {
#define CALL(service, name, request, response) Of(service::name, false),
#define STREAM(service, name, request, response) Of(service::name, true),
#include "module/app/world-protocol/Services.inc"
#undef CALL
#undef STREAM
    };
    // Two empty lists would be equal too, so the count is checked separately.
    EXPECT_EQ(rows.size(), 162u);
    EXPECT_EQ(rows, declared);
}
