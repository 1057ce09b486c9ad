#include "tools/stage/liveplayer.h"
#include "game/zrnet/lobby/screens/layout.h"
#include "game/zrnet/link/session.h"
#include "game/ship/ship.h"
#include "platform/clock.h"
#include <gtest/gtest.h>
using namespace lobbyLayout;
TEST(T, One) {
  LivePlayer host("Host"), ann("Ann");
  EXPECT_TRUE(host.createGame()); host.shoot("/tmp/sc-0.png");
  ASSERT_TRUE(host.confirmSettings());
  ASSERT_TRUE(ann.join(host));
  host.click(room::inRow(room::type,2));host.click(room::inRow(room::type,2));
  ann.click(room::start);
  ann.shoot("/tmp/sc-1.png");
  ASSERT_TRUE(host.startWhenAllHaveLocked());
  EXPECT_TRUE(ann.waitFor([]{return shipGetPlayer()!=nullptr;}));
  sleepMilliseconds(3000);
  ann.press("T");ann.press("Enter"); ann.type("hello there"); ann.shoot("/tmp/sc-2.png"); ann.press("Enter");
  host.shoot("/tmp/sc-3.png");
  EXPECT_EQ(host.fault(),""); EXPECT_EQ(ann.fault(),"");
}
