// Requests that carry a place of the city's grid: the server's grid begins elsewhere than the client's.
#include "game/config/ConstantsModel.h"
#include "game/net/Request.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "game/net/requests/MonumentCSHelper.h"

#include <city.pb.h>
#include <monument.pb.h>
#include <shared.pb.h>

namespace varn {

void BuildingCSHelper::CSMoveBuilding(int64_t id, int32_t x, int32_t y)
{
    // Changes x and y in place, so it must run exactly once and before the request is filled. They
    // are copies, and the caller keeps the client's place.
    ConstantsModel::Instance()->offset2ServerPos(x, y);
    msg::CSMoveBuilding request;
    request.set_id(id);
    request.set_x(x);
    request.set_y(y);
    sendRequest(request);
}

void BuildingCSHelper::CSBuyBuilding(int32_t confId, int32_t x, int32_t y, int32_t mode)
{
    ConstantsModel::Instance()->offset2ServerPos(x, y);
    msg::CSBuyBuilding request;
    request.set_confid(confId);
    request.set_x(x);
    request.set_y(y);
    request.set_mode(mode);
    sendRequest(request);
}

// The caller's own list holds the server's places afterwards.
void BuildingCSHelper::CSMoveBuildings(std::vector<msg::DBuildingMove>& buildings)
{
    msg::CSMoveBuildings request;
    for (msg::DBuildingMove& move : buildings) {
        int32_t x = move.x();
        int32_t y = move.y();
        // The conversion writes to its arguments, so the place goes through two local numbers and
        // back into the move. Sending the same list a second time would shift its places twice.
        ConstantsModel::Instance()->offset2ServerPos(x, y);
        move.set_x(x);
        move.set_y(y);
        *request.add_buildings() = move;
    }
    // One request carries all the moves; an empty list is sent too.
    sendRequest(request);
}

void MonumentCSHelper::CSPlaceMonument(int32_t x, int32_t y)
{
    // The request names no monument, just the converted place.
    ConstantsModel::Instance()->offset2ServerPos(x, y);
    msg::CSPlaceMonument request;
    request.set_x(x);
    request.set_y(y);
    sendRequest(request);
}

} // namespace varn
