-- How long ago something was.
return {
    arena_report_time1 = "%d mo ago",
    arena_report_time2 = "%d d ago",
    arena_report_time3 = "%d h ago",
    arena_report_time4 = "%d min ago",
    arena_report_time5 = "%d s ago",
}
