/*
 * Keeps two tables, one for each kind of request, from a function's number to the feature that
 * answers it. Features fill them by constructing Exchange and Quote objects, and the Replies
 * object hands both lookups on. An exchange runs the feature's deed with Paying::RestInDiamonds.
 */
#include "server/Exchange.h"

#include <shop.pb.h>

#include <stdexcept>

namespace server {

namespace {

using FunctionAnswer = std::function<void(Client&, saved::Player&, const Parameters&)>;

// The functions of one request.
template <class Request>
class Functions {
public:
    static void add(int function, size_t parameters, FunctionAnswer answer)
    {
        if (!entries().emplace(function, Entry{parameters, answer}).second)
            throw std::logic_error("two features answer the function " + std::to_string(function));
    }
    static void answer(Client& client, saved::Player& player, const Request& request)
    {
        const Parameters parameters(request.params().begin(), request.params().end());
        const auto it = entries().find(request.functype());
        // Number and parameters come from the client, so both are checked before the answer may
        // index its parameters. With a least number of 3, two are refused, while four are passed
        // on whole.
        if (it == entries().end() || parameters.size() < it->second.parameters) return client.refuse("This can't be bought.");
        it->second.answer(client, player, parameters);
    }

private:
    struct Entry {
        size_t parameters;
        FunctionAnswer answer;
    };
    static std::map<int, Entry>& entries()
    {
        // Created at the first call, so static Exchange and Quote objects in other files can
        // register whatever order the files are initialised in.
        static std::map<int, Entry> all;
        return all;
    }
};

using Exchanges = Functions<msg::CSExchangeFunc>;
using Quotes = Functions<msg::CSFuncNeedResource>;

const Replies functions{&Exchanges::answer, &Quotes::answer};

} // namespace

Exchange::Exchange(int function, size_t parameters, void (*deed)(Client&, saved::Player&, const Parameters&, Paying))
{
    Exchanges::add(function, parameters, [deed](Client& client, saved::Player& player, const Parameters& asked) {
        deed(client, player, asked, Paying::RestInDiamonds);
    });
}
Quote::Quote(int function, size_t parameters, void (*answer)(Client&, saved::Player&, const Parameters&))
{
    Quotes::add(function, parameters, answer);
}

void sendQuote(Client& client, int function, const std::vector<Price>& prices)
{
    msg::SCFuncNeedResource quote;
    quote.set_functype(function);
    for (const Price& price : prices) {
        msg::DResourceInfo& info = *quote.add_infos();
        info.set_type(price.currency);
        info.set_amount(price.amount);
    }
    client.send(quote);
}

} // namespace server
