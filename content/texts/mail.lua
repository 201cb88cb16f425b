-- The list of mails, reading one, and writing one.
return {
    mail_module_title = "Mail",
    mail_tab_system = "System",
    mail_tab_user = "Players",
    mail_tab_league = "League",
    mail_nothing = "There is no mail here.",
    mail_view = "Read",

    mail_sender = "From: %s",
    mail_reply = "Reply",
    mail_get = "Take",
    mail_geted = "Taken",
    mail_official = "Official",

    mail_write_title = "Write a mail",
    mail_receiver = "To: %s",
    mail_subject = "Title",
    mail_text = "Text",
    mail_send = "Send",
    mail_tip_1 = "Please give your mail a title.",
    mail_tip_2 = "Please write a text.",
    mail_tip_3 = "Your mail has been sent.",
}
