add_messages(Game4CommonPb Game4Pb HallPb)
