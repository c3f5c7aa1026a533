#include "tests/board/BoardFixture.h"

namespace Tolvar::Eliminate {
namespace {

struct Falling : BoardFixture {
    std::string Fall(const Rows& pRows) {
        Draw(pRows);
        Settle();
        return Read();
    }
};

TEST_F(Falling, FindsItsWay) {
    Legend['#'] = "woodbox2";
    EXPECT_EQ(Fall({"1", "2", "o", "o"}), "o\no\n1\n2");
    EXPECT_EQ(Fall({"12", "3o", "4o"}), "oo\n31\n42") << "down first, then aside";
    EXPECT_EQ(Fall({"o1o", "o#o"}), "ooo\n1#o") << "to the left before the right";
    EXPECT_EQ(Fall({"1#", "#o"}), "o#\n#1") << "between obstacles";
    EXPECT_EQ(Fall({".1.", ".#o", "..o"}), "o.\n#o\n.1");
}

TEST_F(Falling, NewPiecesFillTheBoard) {
    Refill = R"("normal1 1")";
    EXPECT_EQ(Fall({"o", "2", "o"}), "1\n1\n2");
}

}  // namespace
}  // namespace Tolvar::Eliminate
