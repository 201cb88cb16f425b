-- Daily activity.
return {
    huoyuedu = "Daily tasks",
    liveness_points = "Points today",
    liveness_reward = "Reward",
    liveness_collected = "Collected",
    liveness_midnight = "Tasks and points start again at midnight (UTC).",
    liveness_nothing = "There are no tasks for you yet.",
}
