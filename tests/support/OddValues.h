// Messages with fields left out and values that nobody should send.
#pragma once

#include <google/protobuf/message.h>

#include <memory>
#include <random>
#include <string>
#include <vector>

namespace test {

class OddValues {
public:
    explicit OddValues(unsigned seed) : m_random(seed) {}

    int number(int from, int to) { return std::uniform_int_distribution<int>(from, to)(m_random); }
    std::string bytes(int most);
    // A new message of that kind.
    std::unique_ptr<google::protobuf::Message> like(const google::protobuf::Message& prototype);
    // A copy with a few of its numbers and texts replaced: what is left of its sense leads further into the code.
    std::unique_ptr<google::protobuf::Message> spoiled(const google::protobuf::Message& sound);

    // What the numbers are chosen from. Ids that exist lead further into the code.
    std::vector<int64_t> numbers{0, 1, 2, 3, 5, 7, 100, 1001, 11001, -1, 2147483647, -2147483648LL, 9223372036854775807LL};
    // Required fields are there, so that the message is not refused for that.
    bool complete = false;

private:
    void fill(google::protobuf::Message& message, int depth);
    void put(google::protobuf::Message& message, const google::protobuf::FieldDescriptor* field, int depth);
    void spoil(google::protobuf::Message& message, int oneIn);

    std::mt19937 m_random;
};

} // namespace test
