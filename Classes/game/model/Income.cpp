/*
 * Splits the hourly output of one currency into its parts. The city's output is the base, and the
 * shares of VIP level, statues and technology are each taken from that base, so bonuses do not
 * multiply one another. Oil alone also gets income from land.
 */
#include "game/model/Income.h"

#include "game/config/ConfFortressResource.h"
#include "game/config/ConfVIPPrivilege.h"
#include "game/model/BufferModel.h"
#include "game/model/PlayerModel.h"
#include "game/model/WorldModel.h"
#include "game/model/city/MainCityModel.h"

#include <city.pb.h>

namespace varn {

namespace {

// What raises the output of a currency.
struct Sources {
    int32_t currency;
    int32_t effect;
    bool commonStatues; // also those that raise all output
    int32_t technology;
};
// clang-format off
constexpr Sources kSources[] = {
    // currency             effect                     common technology
    {CurrencyType::Gold,    BuffEffect::GoldOutput,    true,  MilitaryTech::GoldOutput},
    {CurrencyType::Oil,     BuffEffect::OilOutput,     true,  MilitaryTech::None},
    {CurrencyType::Steel,   BuffEffect::SteelOutput,   true,  MilitaryTech::SteelOutput},
    {CurrencyType::Crystal, BuffEffect::CrystalOutput, true,  MilitaryTech::None},
    {CurrencyType::Power,   BuffEffect::PowerOutput,   false, MilitaryTech::None},
};
// clang-format on

// The privileges are one list, in which an effect is followed by its percentage. A later one replaces an earlier one.
int64_t vipShare(int32_t effect, int64_t output)
{
    // Without a row the share is 0. The division drops the fraction: 12 percent of 55 is 6.
    const auto* row = rowOf<ConfVIPPrivilege>(PlayerModel::Instance()->getHuman().viplevel());
    int64_t percent = 0;
    for (size_t i = 0; row && i + 1 < row->vipValue.size(); ++i)
        if (row->vipValue[i] == effect) percent = row->vipValue[i + 1];
    return output * percent / 100;
}

int64_t statueShare(int32_t effect, int64_t output)
{
    const msg::DBuffInfo buff = BufferModel::Instance()->getBuffInfoByType(BuffClass::Statue, effect);
    // The fixed value comes on top of the percentage: 200 at 15 percent plus 30 gives 60.
    return output * buff.addpercentage() / 100 + buff.addvalue();
}

} // namespace

Income Income::of(int32_t currency)
{
    const MainCityModel& model = *MainCityModel::Instance();
    Income income;
    income.city = model.getResourcePerHour(currency);
    income.commonVip = vipShare(BuffEffect::AllOutput, income.city);
    for (const Sources& sources : kSources) {
        // A currency missing from the table keeps only the city's output and the common VIP share.
        if (sources.currency != currency) continue;
        income.ownVip = vipShare(sources.effect, income.city);
        income.statues = statueShare(sources.effect, income.city);
        if (sources.commonStatues) income.statues += statueShare(BuffEffect::AllOutput, income.city);
        if (sources.technology != MilitaryTech::None)
            income.technology = (income.city * static_cast<int64_t>(model.militaryTechPercent(sources.technology)) + 50) / 100;
    }
    if (currency == CurrencyType::Oil) {
        const auto* field = rowOf<ConfFortressResource>(model.getHeadquartersLevel());
        income.landCount = WorldModel::Instance()->getOilPointCount();
        // Widened before multiplying, so the product is formed in 64 bits. Three points at 400
        // give 1200; without a row land is 0, though landCount is still set.
        income.land = field ? int64_t{income.landCount} * field->resourcePerHour : 0;
    }
    return income;
}

} // namespace varn
