-- The research screen stays open while stocks change.
varn.ServerConfig:Instance():setSwitch("tech_close_by_role_prop", "false")
