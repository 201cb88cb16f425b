// What an event costs beyond the calls of its receivers.
#include "benchmarks/Bench.h"

#include "game/core/event/ResponderManager.h"

#include <memory>

using namespace varn;

namespace {

constexpr EventId<int32_t> kEvent{1};
constexpr int kReceivers = 100, kEvents = 20'000;

// Of several classes, as in the game: the compiler cannot guess who is called.
template <int kKind>
struct Receiver : IResponder {
    void listResponder() override { m_ids = {kEvent}; }
    void handleResponder(int, const EventArgs& args) override { sum += args.get(kEvent) + kKind; }
    int64_t sum = 0;
};

} // namespace

BENCH(bus, 3.0, "calling the same 100 virtual functions from a loop")
{
    ResponderManager bus;
    std::vector<std::unique_ptr<IResponder>> receivers;
    std::vector<IResponder*> plain;
    for (int i = 0; i < kReceivers; ++i) {
        if (i % 2) receivers.push_back(std::make_unique<Receiver<1>>());
        else receivers.push_back(std::make_unique<Receiver<2>>());
        plain.push_back(receivers.back().get());
        ResponderManager::add(plain.back());
    }
    return bench::ratio(
        [] {
            for (int i = 0; i < kEvents; ++i) ResponderManager::dispatch(kEvent, i);
        },
        [&plain] {
            for (int i = 0; i < kEvents; ++i) {
                const std::tuple<int32_t> values(i);
                const EventArgs args(values);
                for (IResponder* receiver : plain) receiver->handleResponder(kEvent, args);
            }
        });
}
