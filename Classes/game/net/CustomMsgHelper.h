// Battle records travel as raw bytes: in custom frames on the connection, or over HTTP, as the server's
// settings say.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace varn {

class CustomMsgHelper {
public:
    static void collectObservers();
    static void CS(int innerId, std::string_view bytes);
    // Uploads the record of a finished battle. Nobody hears how it went.
    static void CSBattleReport(std::string_view record, int64_t recordId);
    // Asks for a record to replay. A URL, when there is one, replaces the server's own.
    static void CSBattleReview(int64_t recordId, const std::string& url);
    static void SCBattleReport(std::string_view record);
};

} // namespace varn
