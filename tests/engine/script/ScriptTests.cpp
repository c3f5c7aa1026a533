/*
 * Binds C++ classes, functions, variables and signals to a Lua interpreter, runs small scripts and
 * compares their results and error texts. Each test has its own mScript, in which SetUp() binds
 * Shape, Square and Point. Eval() wraps an expression in a global function, calls it and converts
 * the result to the type asked for, and ErrorOf() turns a ScriptError into its text. Whatever a
 * script stores in globals stays for the later Run() and Eval() calls of the same test.
 */
#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "engine/script/Script.h"

#include <gmock/gmock.h>

using namespace Engine;
using testing::HasSubstr;

namespace {

struct Shape {
    virtual ~Shape() = default;
    virtual int Corners() const { return 0; }
    std::string Name = "shape";
};
// As the first base of Square it pushes the Shape part away from the start of the object, so a
// Shape pointer and a Square pointer to the same object hold different addresses, and a binding
// that mixes them up reads the wrong memory.
struct Padding {
    virtual ~Padding() = default;
    int64_t Bytes = 0;
};
struct Square : Padding, Shape {  // so that a Shape does not begin where its Square does
    int Corners() const override { return 4; }
    int Side = 1;
};
struct Point {
    int X = 0, Y = 0;
    Point Plus(const Point& pOther) const { return {X + pOther.X, Y + pOther.Y}; }
};

// Gives an empty text when nothing was thrown, so a search for part of a message then fails.
// Exceptions other than ScriptError pass through and fail the test.
template <class Call>
std::string ErrorOf(Call&& pCall) {
    try {
        pCall();
    } catch (const ScriptError& error) {
        return error.what();
    }
    return "";
}

struct ScriptTest : testing::Test {
    Script mScript;
    template <class T>
    T Eval(const std::string& pExpression) {
        // The second argument names the piece of script, which is why errors in an expression
        // begin with "eval:1:".
        mScript.Run("function eval() return " + pExpression + " end", "eval");
        return mScript.Globals().Find("eval").Call<T>();
    }
    void SetUp() override {
        mScript.Class<Shape>("Shape").Method("Corners", &Shape::Corners).Field("Name", &Shape::Name);
        // Naming Shape as the base lets scripts use its members on a Square.
        mScript.Class<Square, Shape>("Square").Field("Side", &Square::Side);
        mScript.Class<Point>("Point")
            .Constructor<int, int>()
            .Method("Plus", &Point::Plus)
            .Method("Plus", [](const Point& pPoint, int pNumber) { return pPoint.X + pPoint.Y + pNumber; })
            .Field("X", &Point::X)
            .Field("Y", &Point::Y);
    }
};

}  // namespace

TEST_F(ScriptTest, ConvertsValuesBothWays) {
    using Names = std::map<std::string, std::vector<int>>;
    mScript.Function("Game.Echo", [](Names pNames, std::optional<double> pScale) {
        // An argument that was left out arrives as an empty optional and gives -1, while 1.5 gives
        // 3.
        pNames["scale"] = {pScale ? static_cast<int>(*pScale * 2) : -1};
        return pNames;
    });
    EXPECT_EQ(Eval<Names>("Game.Echo({a = {1, 2}, b = {}}, 1.5)"), (Names{{"a", {1, 2}}, {"b", {}}, {"scale", {3}}}));
    EXPECT_EQ(Eval<Names>("Game.Echo({})"), (Names{{"scale", {-1}}}));
    // The length has to be given, because a string made from the literal alone would end at the
    // zero byte.
    EXPECT_EQ(Eval<std::string>("'a\\0b'"), std::string("a\0b", 3));
    EXPECT_EQ(Eval<int64_t>("1 << 40"), int64_t{1} << 40);
    // In Lua the division gives the floating number 3.0. A whole value like this is taken as an
    // int, whereas 1.5 is refused instead of being cut.
    EXPECT_EQ(Eval<int>("6 / 2"), 3);
    EXPECT_THAT(ErrorOf([&] { Eval<int>("1.5"); }), HasSubstr("another type"));
}

TEST_F(ScriptTest, NothingThatScriptsFindReachesFilesOrPrograms) {
    // Find() walks through every table it can reach from the given one and returns the paths of
    // the listed names. It remembers the tables it has seen, as _G contains itself and would
    // otherwise never end.
    mScript.Run(R"(
        local seen, unsafe = {}, {}
        for _, name in ipairs {"load", "loadfile", "dofile", "loadlib", "searchpath", "searchers", "open", "popen", "lines",
                               "execute", "exit", "getenv", "rename", "tmpname", "getregistry", "sethook"} do
            unsafe[name] = true
        end
        function Find(where, path)
            local found = ""
            seen[where] = true
            for key, value in pairs(where) do
                local name = path .. "." .. tostring(key)
                found = found .. (unsafe[key] and name or "")
                if type(value) == "table" and not seen[value] then
                    found = found .. Find(value, name)
                end
            end
            return found
        end)",
                "test");
    EXPECT_EQ(Eval<std::string>("Find(_G, '')"), "");
    EXPECT_TRUE(
        Eval<bool>("os.time() > 0 and os.date() and os.clock() and debug.traceback() and package.loaded._G == _G"));
}

TEST_F(ScriptTest, ListsThatDoNotFitLeaveNothingBehind) {
    mScript.Run("lists = {{1}, {2, 'two'}}", "test");
    // The first inner list converts before the second one fails on 'two', so each round stops
    // halfway. Values left on the interpreter's stack by that would add up over the rounds.
    for (int i = 0; i < 10'000; ++i) {  // the interpreter would soon have no room for more
        ASSERT_THAT(ErrorOf([&] { mScript.Globals().Get<std::vector<std::vector<int>>>("lists"); }),
                    HasSubstr("item 2 of the list"));
    }
    EXPECT_EQ(Eval<int>("#lists"), 2);
}

TEST_F(ScriptTest, ChoosesFunctionsByTheirArguments) {
    EXPECT_EQ(Eval<int>("Point(1, 2):Plus(Point(3, 4)).Y"), 6);
    // The number picks the second Plus: 1 + 2 + 3 is 6. The call before it adds points and reads
    // Y, 2 + 4.
    EXPECT_EQ(Eval<int>("Point(1, 2):Plus(3)"), 6);
    const std::string message = ErrorOf([&] { Eval<int>("Point(1, 2):Plus('x')"); });
    EXPECT_THAT(message,
                HasSubstr("eval:1: Point.Plus does not take (Point, string), but (Point, Point) or (Point, int)"));
    EXPECT_THAT(message, HasSubstr("stack traceback"));
    EXPECT_THAT(ErrorOf([&] { Eval<int>("Point(1, 2).Z"); }), HasSubstr("Point has no member 'Z'"));
}

namespace {

struct Lamp {
    enum class Mode { Off, On, Blinking };
    struct Bulb {
        int Watts = 5;
        FIELDS(Watts)
    };
    Mode Now = Mode::On;
    std::vector<std::string> Names;
    Bulb Light;
    int Height = 1;
    std::shared_ptr<int> Elsewhere = std::make_shared<int>(1);
    Signal<int> Switched;

    static Lamp& Instance() {
        static Lamp sLamp;
        return sLamp;
    }
    int Raised(int pBy) const { return Height + pBy; }

    void Describe(Fields& pFields) {
        // This variable and the number behind Elsewhere lie outside the Lamp object, so they have
        // no fixed place in it by which a script could find them in another Lamp. Scripts are
        // expected to see neither.
        int own = 0;
        LIST_FIELDS(own);
        pFields("elsewhere", *Elsewhere);
        LIST_FIELDS(Now, Names, Light, Height);
    }
};

}  // namespace

TEST_F(ScriptTest, ReachesDescribedFields) {
    // Height is bound by hand before Fields() adds the described ones, and the hand-made one wins.
    // It has no setter, so assigning to it is an error even though the field itself could be
    // written.
    mScript.Class<Lamp>("Lamp").Constructor<>().Property("Height", [](const Lamp&) { return 100; }).Fields();
    mScript.Run("lamp = Lamp() lamp.Now = lamp.Now + 1 lamp.Names = {'a', 'b'}", "test");
    // Enum values travel as integers: On is 1, plus 1 is Blinking, so 2 * 10 plus two names is 22.
    EXPECT_EQ(Eval<int>("lamp.Now * 10 + #lamp.Names"), 22);
    EXPECT_EQ(Eval<int>("lamp.Height"), 100) << "what is bound by hand stays as it is";
    const std::pair<const char*, const char*> errors[] = {
        {"lamp.Now = 'on'", "Lamp.Now does not take string, but int"},
        {"lamp.Height = 3", "Lamp has no member 'Height' that can be set"},
        {"local own = lamp.own", "Lamp has no member 'own'"},
        {"local one = lamp.elsewhere", "Lamp has no member 'elsewhere'"},
        {"local light = lamp.Light", "Lamp.Light is of a type that scripts do not know"}};
    for (const auto& [script, message] : errors) {
        EXPECT_THAT(ErrorOf([&] { mScript.Run(script, "test"); }), HasSubstr(message));
    }
    // Light could not be read a moment ago. Its type is looked up when the field is used, so
    // binding Bulb now is enough and Lamp need not be bound again.
    mScript.Class<Lamp::Bulb>("Bulb").Field("Watts", &Lamp::Bulb::Watts);
    EXPECT_EQ(Eval<int>("lamp.Light.Watts"), 5) << "a class may come after those who refer to it";
}

TEST_F(ScriptTest, ReachesSignalsAndTheOnlyInstance) {
    mScript.Class<Lamp>("Lamp").Event("OnSwitched", &Lamp::Switched);
    // A method bound into a table is called without an object and works on Lamp::Instance(), whose
    // Height of 1 gives 1 + 2.
    mScript.Table("Lamp").Function("Raised", &Lamp::Raised);
    mScript.Function("TheLamp", &Lamp::Instance);
    // Called with a function, the event adds a listener and returns its id; called with that id,
    // it removes the listener. So the 3 is heard and the 5 is not. The lamp is static and outlives
    // the interpreter, so no listener should stay behind.
    mScript.Run("heard = 0 id = TheLamp():OnSwitched(function(value) heard = heard + value end)", "test");
    Lamp::Instance().Switched(3);
    mScript.Run("TheLamp():OnSwitched(id)", "test");
    Lamp::Instance().Switched(5);
    EXPECT_EQ(Eval<int>("heard"), 3);
    EXPECT_EQ(Eval<int>("Lamp.Raised(2)"), 3);
}

TEST_F(ScriptTest, SharesVariablesWithTheGame) {
    int speed = 1;
    std::string name = "a";
    mScript.Function("Game.Start", [] { return 5; });
    // Scripts read and write the C++ variable itself, with no copy to keep in step: 1 + 5 arrives
    // in speed at once, and the later 9 is seen by the next script. Names that are not bound, such
    // as Other, behave like ordinary table entries.
    mScript.Variable("Game.Speed", speed);
    mScript.Variable("Game.Name", name);
    mScript.Run("Game.Speed = Game.Speed + Game.Start() Game.Name = 'b' Game.Other = 3", "test");
    EXPECT_EQ(speed, 6);
    EXPECT_EQ(name, "b");
    speed = 9;
    EXPECT_EQ(Eval<int>("Game.Speed + Game.Other"), 12);
    EXPECT_TRUE(Eval<bool>("Game.Missing == nil"));
    EXPECT_THAT(ErrorOf([&] { mScript.Run("Game.Speed = 'fast'", "test"); }),
                HasSubstr("Game.Speed does not take (string), but () or (int)"));
}

TEST_F(ScriptTest, GivesObjectsTheirOwnClassAndIdentity) {
    Square square;
    // Returns the square as a Shape, yet scripts can set Side, so the binding has to find the real
    // class of the object and adjust the address to it.
    mScript.Function("Get", [&]() -> Shape& { return square; });
    mScript.Function("Corners", [](const Shape* pShape) { return pShape ? pShape->Corners() : -1; });
    mScript.Run("local s = Get() s.Side = 7 s.Name = 'tile' known = {[s] = true}", "test");
    EXPECT_EQ(square.Side, 7);
    EXPECT_EQ(square.Name, "tile");
    EXPECT_EQ(Eval<int>("Corners(Get())"), 4);
    EXPECT_EQ(Eval<int>("Corners(nil)"), -1);
    // Both calls must give the same Lua value and not just an equal one, or the object could not
    // be found again as a key of a table.
    EXPECT_TRUE(Eval<bool>("known[Get()] and Get() == Get()"));

    std::weak_ptr<Shape> alive;
    {
        auto shared = std::make_shared<Square>();
        alive = shared;
        // From the end of this block on, the script holds the only lasting share. Clearing the
        // global and collecting must therefore release the square.
        mScript.Globals().Set<std::shared_ptr<Shape>>("kept", shared);
    }
    EXPECT_EQ(Eval<std::shared_ptr<Shape>>("kept"), alive.lock());
    mScript.Run("kept = nil", "test");
    mScript.Collect();
    EXPECT_TRUE(alive.expired());
}

TEST_F(ScriptTest, KeepsFunctionsThatMayOutliveIt) {
    // Declared before the inner interpreter so that both outlive it; the function Take() also
    // writes to twice while that interpreter is closing.
    std::function<int(int)> twice;
    ScriptRef table;
    {
        Script other;
        other.Function("Take", [&](std::function<int(int)> pFunction) { twice = std::move(pFunction); });
        other.Run("Take(function(x) return 2 * x end) t = {a = {b = 5}}", "test");
        EXPECT_EQ(twice(21), 42);
        table = other.Globals().Find("t");
        EXPECT_EQ(table.Get<int>("a.b"), 5);
        // A path that breaks off in the middle gives an empty result and no error.
        EXPECT_EQ(table.Get<int>("a.c.d"), std::nullopt);
        EXPECT_EQ(table, other.Globals().Find("t"));
        // Replaces the contents but keeps the table, so the script's t sees the new entry and has
        // lost the old one.
        table.Assign(std::map<int, int>{{3, 4}});
        other.Run("assert(t[3] == 4 and t.a == nil)", "test");
        // The finalizer runs when the interpreter closes and hands out one more function at that
        // late moment. That one must go dead as well, so the call afterwards gives 0 and not 1.
        other.Run("last = setmetatable({}, {__gc = function() Take(function() return 1 end) end})", "test");
    }
    EXPECT_FALSE(table);
    EXPECT_EQ(twice(21), 0);
}

TEST_F(ScriptTest, PassesFailuresOnBothWays) {
    mScript.Function("Fail", [] { throw std::runtime_error("out of cheese"); });
    EXPECT_EQ(Eval<std::string>("select(2, pcall(Fail))"), "out of cheese");
    // Lua allows any value as an error. A table has no message of its own, so its printed form is
    // used.
    EXPECT_THAT(ErrorOf([&] { mScript.Run("error({})", "test"); }), HasSubstr("table:"));
    mScript.Function("Ask", [](std::function<int()> pAnswer) { return pAnswer() + 1; });
    // A script function called from C++ does not throw when it fails but returns the default
    // value, so the result is 0 + 1.
    EXPECT_EQ(Eval<int>("Ask(function() error('silence') end)"), 1);
    EXPECT_THAT(ErrorOf([&] { mScript.Run("x = = 1", "start"); }), HasSubstr("start:1:"));
}

TEST_F(ScriptTest, LoadsModulesFromTheLoaderAlone) {
    mScript.SetLoader([](const std::string& pModule) {
        return pModule == "Shop" ? std::optional<std::string>("return {price = 3}") : std::nullopt;
    });
    EXPECT_EQ(Eval<int>("require('Shop').price"), 3);
    // An empty answer from the loader means that there is no such module; nothing else is
    // searched.
    EXPECT_THAT(ErrorOf([&] { mScript.Run("require('socket')", "test"); }), HasSubstr("no script 'socket'"));
}

TEST_F(ScriptTest, ReadsAndWritesJson) {
    mScript.Run("json = require('rapidjson')", "test");
    const std::string text = R"({"a":[],"b":{"c":[1,2.5,null,"é"]},"d":true})";
    // The text must come back unchanged, which needs the empty list to stay a list, null to keep
    // its place among the items, and 1 to stay without a fraction.
    EXPECT_EQ(Eval<std::string>("json.encode(json.decode([[" + text + "]]))"), text);
    EXPECT_EQ(Eval<std::string>("json.encode({[3] = 'x'})"), R"({"3":"x"})");
    // Unreadable text gives nil instead of an error, which arrives here as an empty optional. The
    // very deep nesting below ends the same way, while encoding a table that contains itself is an
    // error.
    EXPECT_FALSE(Eval<std::optional<bool>>("json.decode('{')"));
    EXPECT_THAT(ErrorOf([&] { mScript.Run("local t = {} t.t = t json.encode(t)", "test"); }), HasSubstr("too deeply"));
    EXPECT_FALSE(Eval<std::optional<bool>>("json.decode(string.rep('[', 100000))"));
}

TEST_F(ScriptTest, SharesTheGamesClockAndChance) {
    const auto draw = [] {
        // Seeded before the interpreter is made, so both draws begin from the same state, and
        // math.random() must take its numbers from Random to give equal results.
        Random::Seed(5);
        Script script;
        script.Run("drawn = math.random(1000000)", "test");
        return script.Globals().Get<int>("drawn");
    };
    EXPECT_EQ(draw(), draw());

    Clock::StartFixed(1'000'000'000'000);
    // The clock was started in milliseconds, while os.time() counts seconds. Tick() takes seconds,
    // so 3600 adds exactly that many.
    EXPECT_EQ(Eval<int>("os.time()"), 1'000'000'000);
    Clock::Tick(3600);
    EXPECT_EQ(Eval<int>("os.time()"), 1'000'003'600);
    // The difference of two dates does not depend on the time zone of the machine, as a single
    // date would.
    EXPECT_EQ(Eval<int>("os.time {year = 2026, month = 1, day = 3} - os.time {year = 2026, month = 1, day = 2}"),
              86400);
    // The clock is shared by the whole program, so it is set back for the tests that follow.
    Clock::StartReal();
}
