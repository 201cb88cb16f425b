// Mails. Whoever is in the game is told at once; the others find theirs in the list.
//
//     sendSystemMail(world, player, "Arena", "Your reward for the season.", {currencyBonus(Diamond, 50), itemBonus(sn, 2)});
#pragma once

#include "server/Reply.h"

#include <string>
#include <vector>

namespace varn::msg {
class DBonus;
} // namespace varn::msg

namespace server {

enum class MailType { System = 1, Player = 2, League = 3 };

msg::DBonus currencyBonus(int currency, int amount);
msg::DBonus itemBonus(int sn, int count);
msg::DBonus heroBonus(int general); // a picture: he is there already

// Neighbours read no mail, and get none.
void sendSystemMail(World& world, saved::Player& receiver, const std::string& title, const std::string& text,
                    const std::vector<msg::DBonus>& attachments = {});
void sendMail(World& world, const saved::Player& sender, saved::Player& receiver, MailType type, const std::string& title,
              const std::string& text);

} // namespace server
