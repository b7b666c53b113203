add_messages(common qw)
