-- The boxes for a day on which so many members of a league sign in. Rewards are as in ConfSignReward.
return {
    { sn = 1, needPeople = 3, type = 1, rewardType = 3, count = 5000 },
    { sn = 2, needPeople = 6, type = 2, rewardType = 20002, count = 1 },
    { sn = 3, needPeople = 12, type = 1, rewardType = 2, count = 30 },
}
