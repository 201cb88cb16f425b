// The way from the account to the chosen role.
#pragma once

#include "game/core/event/EventId.h"

namespace varn::Event {

EVENT(RoleCreationFailed, 100021)
EVENT(RolePicked, 100022, int64_t)
EVENT(HeadImagePicked, 161103, int32_t)
EVENT(RolePanelClosed, 910002)
EVENT(AccountNameFree, 930001, std::string)                // user name
EVENT(AccountNameTaken, 930002, std::string)               // user name
EVENT(AccountRegistered, 930003, std::string, std::string) // user name, password
EVENT(AccountRegisterFailed, 930004, std::string)          // user name
EVENT(AccountReady, 930005)
EVENT(PlatformAccountRegistered, 930006)
EVENT(PlatformRegisterFailed, 930007)
EVENT(ServerPicked, 960005, int32_t)
EVENT(LoginAsked, 970610)
EVENT(LoginAskedAgain, 970612)
EVENT(PlatformLoginAsked, 970701, std::string) // server id
EVENT(PlatformLoginSucceeded, 980100)
EVENT(PlatformLoginFailed, 980101)

} // namespace varn::Event
