/*
 * Checks the skin shop inside a level: choosing and keeping skins, hints for locked ones, the
 * camera, and input from several players. Most tests open the Showcase level "Skins", place a ball
 * in the shop, wait a second for it to open and then act through a User who clicks, presses keys
 * and reads texts. A shop holds its customer's ball, so many tests check that the ball is
 * controllable again after closing. Skins have to be unlocked before the ball enters where a test
 * wants to wear them, and tests that need other shops write their own yard before loading it.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;
using Rollendra.Game.Tests.Core;
using Rollendra.Game.Tests.Play;
using Rollendra.Game.Tests.Race;
using Xunit;
using Timer = Rollendra.Game.Race.Timer;

namespace Rollendra.Game.Tests.Objects;

public sealed class SkinShopTests : IDisposable
{
    private const string Level = "Showcase/Skins";

    /// <summary>
    /// The ball's centre is this far above the floor when it rests there. Placing it lower would
    /// push it into the ground.
    /// </summary>
    private const float CloseUpDistance = 2, BallHeight = 0.42f;

    private readonly TemporaryFolder temp = new TemporaryFolder().WithShowcase();

    public void Dispose() => temp.Dispose();

    /// <summary>
    /// The shop counts as open as long as its user interface exists in the scene, so closing has to
    /// remove it and not just hide it.
    /// </summary>
    private static bool IsOpen => SceneManager.Find<SkinShopUi>() != null;

    private LevelRun Play(params string[] switches) => new(temp.Path, Level, switches);

    [Fact]
    public void A_player_can_unlock_a_skin_and_wear_it_permanently()
    {
        using (var run = Play())
        {
            var user = new User(run.Host);
            // The way leads through the present and the shop, and on to the finish. The same pilot
            // drives on once the shop lets go of the ball.
            Pilot.Take(run.Ball, [new Vector2(0, 1), new Vector2(-0.6f, 14), new Vector2(0, 22)]).TopSpeed = 6;
            user.Find("SKIN \"SOCCER\" HAS BEEN UNLOCKED", maxSeconds: 5);
            Assert.True(run.Host.StepUntil(() => IsOpen, 5));

            user.Click("SOCCER");
            Assert.IsType<SoccerSkin>(run.Ball.Skin);
            // Single also checks that no other card is marked as worn.
            var worn = SceneManager.FindAll<SkinCardUi>().Single(card => card.Active);
            Assert.Equal("SOCCER", worn.GetComponentInChildren<Engine.Ui.Label>()!.Text);
            Assert.Equal(14, run.Ball.Transform.Position.z, 0.5f); // The shop holds the ball.

            user.Click(GoogleIcons.close);
            // The ball has to reach the finish without a new pilot, which shows that closing the
            // shop really releases it.
            Assert.True(run.Host.StepUntil(() => run.Race.FinishedBalls.Count > 0, 10));
            Assert.Equal([run.Ball], SceneManager.FindAll<GameEntity>()); // The balls in the shop's previews are gone.
            Assert.Equal([run.Ball.Skin!], SceneManager.FindAll<Skin>());
        }

        using var again = Play();
        Assert.IsType<SoccerSkin>(again.Ball.Skin);
    }

    [Fact]
    public void The_shop_explains_locked_skins_and_hides_secret_ones()
    {
        using var run = Play();
        var user = new User(run.Host);
        // Christmas is a secret skin, so it appears only because it is unlocked here, before the
        // shop opens. The other secret ones stay hidden.
        Context.Instance.SkinManager.UnlockSkin("Christmas");
        Enter(run, run.Ball);
        Assert.True(user.Sees("CHRISTMAS"));
        Assert.False(user.Sees("JACKOLANTERN") || user.Sees("GHOST"));

        user.Click("RAINBOW");
        user.Find("EARN A PLATINUM MEDAL IN EVERY LEVEL.");
        // Clicking a locked skin explains it but must not put it on.
        Assert.Equal("default", run.Ball.Skin!.Name);

        // Only closes the hint.
        user.Press(KeyCode.Escape);
        Assert.True(IsOpen);

        user.Click("CHRISTMAS");
        user.Press(KeyCode.Escape);
        run.Host.Step(1);
        Assert.False(IsOpen);
        Assert.True(run.Ball.Controllable);

        // The hats in the shop's previews are gone.
        Assert.Single(SceneManager.FindAll<FloppyHat>());
    }

    [Fact]
    public void The_shared_camera_shows_the_customer_and_the_others_race_on()
    {
        using var run = Play("--players", "2", "--camera", "shared");
        var camera = SceneManager.Find<SeeAllCamera>()!;
        // The close-up changes both values, so they are kept here to compare them after the shop
        // has closed.
        var before = (camera.Offset, camera.MinDistance);
        Enter(run, run.Ball);
        Assert.Equal((true, CloseUpDistance), (camera.Focus, camera.MinDistance));

        // The shop is in use.
        Enter(run, run.Race.Players[1], x: 0.9f);
        // At 0.9 beside the first ball, the second is inside the shop too, but more than two ball
        // radii of 0.42 away, so the balls don't overlap.
        Assert.Single(SceneManager.FindAll<SkinShopUi>());
        Assert.Equal([false, true], run.Race.Players.Select(ball => ball.Controllable));
        // A closed gate would stop the input of the other player too.
        Assert.False(InputGate.IsClosed);

        new User(run.Host).Click(GoogleIcons.close);
        // Right after closing, the camera is still on its way back. It lets go of the customer
        // only when it has arrived.
        Assert.True(camera.Focus);
        run.Host.Step(1);
        Assert.False(camera.Focus);
        Assert.Equal(before, (camera.Offset, camera.MinDistance));
    }

    [Fact]
    public void Only_one_shop_is_open_at_a_time_and_the_camera_returns()
    {
        // The shops stand 12 units apart, so each ball can be in one of its own.
        temp.WithYard(Yard.Start, Yard.Finish, new Yard.Thing("SkinShop", "-6,0,6", "1,1,1"), new Yard.Thing("SkinShop", "6,0,6", "1,1,1"));
        using var run = new LevelRun(temp.Path, Yard.Level, "--players", "2", "--camera", "shared");
        var user = new User(run.Host);
        var camera = SceneManager.Find<SeeAllCamera>()!;
        var before = (camera.Offset, camera.MinDistance);
        var (first, second) = (run.Ball, run.Race.Players[1]);
        Put(first, -6, 6);
        Put(second, 6, 6);
        run.Host.Step(1);
        Assert.Single(SceneManager.FindAll<SkinShopUi>());
        // Both balls are in a shop, but only the first one gets served. The second is not held and
        // can roll on.
        Assert.Equal((true, false), (first.Held, second.Held));

        // The second ball leaves its shop, and enters it again while the camera is on its way back from the first one.
        Put(second, 0, 6);
        user.Click(GoogleIcons.close);
        Put(second, 6, 6);
        run.Host.Step(0.1f);
        // The second shop holds its ball at once and takes over the camera before that has
        // finished its way back.
        Assert.Equal((false, true, true), (first.Held, second.Held, camera.Focus));

        run.Host.Step(1);
        Assert.Equal((second, CloseUpDistance), (camera.Focused.Single(), camera.MinDistance));
        user.Click(GoogleIcons.close);
        run.Host.Step(1);
        // The camera returns to the values from before the first shop. If the second shop had
        // remembered those of the moving camera, it would end up somewhere in between.
        Assert.Equal((false, before), (camera.Focus, (camera.Offset, camera.MinDistance)));

        static void Put(GameEntity ball, float x, float z) => ball.GetComponent<Rigidbody>()!.Position = new Vector3(x, BallHeight, z);
    }

    [Fact]
    public void Previewed_skins_are_not_lit_by_each_others_lights()
    {
        using var run = Play();
        var previews = SkinPreviews.Create(run.Ball.Owner);
        foreach (var skin in new[] { "default", "soccer" }) previews.setupLool(skin, SkinCardUi.PictureSize);
        var lights = previews.GetComponentsInChildren<Light>().ToArray();
        // With twice the range between them, two lights of the same range have no point in common
        // that both reach. The upper limit keeps the previews from drifting far apart.
        Assert.InRange(Vector3.Distance(lights[0].Transform.Position, lights[1].Transform.Position), 2 * lights[0].Range, 100);
    }

    [Fact]
    public void The_shop_can_be_used_with_a_gamepad_alone()
    {
        using var run = Play();
        var user = new User(run.Host);
        // Otherwise the card below the first one could be locked, and choosing it would only show
        // a hint.
        UnlockAll();
        Enter(run, run.Ball);
        user.PressGamepad(GamepadElement.PadDown, GamepadElement.LowerButton);
        Assert.NotEqual("default", run.Ball.Skin!.Name);
        // The focused card and the skin on the ball must be the same one.
        Assert.EndsWith(run.Ball.Skin.Name.ToUpperInvariant(), user.Focused);

        user.PressGamepad(GamepadElement.RightButton);
        Assert.False(IsOpen);
        Assert.True(run.Ball.Controllable);
    }

    [Theory]
    [InlineData("2")]
    [InlineData("4")]
    public void The_shop_does_not_cover_the_view_of_another_player(string players)
    {
        using var run = Play("--players", players);
        UnlockAll();
        Enter(run, run.Ball);
        var screen = new Vector2(Engine.App.Screen.Width, Engine.App.Screen.Height);
        var view = run.Ball.Camera!.Viewport;
        // Dividing by the size of the screen turns pixels into fractions from 0 to 1, the unit of
        // the viewport. Only the centre of each card is checked, not its edges.
        Assert.All(SceneManager.FindAll<SkinCardUi>(), card => Assert.True(view.Contains(User.CenterOf(card) / screen)));
    }

    /// <summary>The first player has the arrow keys and the gamepad, the customer W, A, S and D.</summary>
    [Fact]
    public void The_shop_reacts_only_to_the_keys_of_its_customer()
    {
        using var run = Play("--players", "2");
        var user = new User(run.Host);
        var customer = run.Race.Players[1];
        UnlockAll();
        user.PressGamepad(GamepadElement.PadDown); // Connects it.
        Enter(run, customer);

        user.Press(KeyCode.DownArrow);
        user.PressGamepad(GamepadElement.PadDown, GamepadElement.RightButton);
        // Neither the arrow key nor the gamepad moves the focus, and the right button, which
        // closes the shop for its own customer, does nothing.
        Assert.Equal("DEFAULT", user.Focused);

        // In the pause menu it works.
        user.PressGamepad(GamepadElement.Start);
        run.Host.Step(1);
        var firstButton = user.Focused;
        user.PressGamepad(GamepadElement.PadRight);
        Assert.NotEqual(firstButton, user.Focused);
        user.PressGamepad(GamepadElement.Start);
        run.Host.Step(1);
        // After the pause, the shop gets back the focus it had before, although the gamepad has
        // moved it in the menu.
        Assert.Equal("DEFAULT", user.Focused);

        user.Press(KeyCode.S);
        user.Press(KeyCode.Enter);
        Assert.NotEqual("default", customer.Skin!.Name);
        // The outline keeps the colour of the player, whichever skin is worn.
        Assert.Equal(Extensions.hexToColor(customer.Owner.Color), customer.Skin.outline!.Color);
        Assert.Equal("default", run.Ball.Skin!.Name);
    }

    [Fact]
    public void Using_and_closing_the_shop_does_not_stop_the_other_player()
    {
        const string hint = "EARN A PLATINUM MEDAL IN EVERY LEVEL.";
        using var run = Play("--players", "2");
        var user = new User(run.Host);
        var (other, customer) = (run.Race.Players[0], run.Race.Players[1]);
        Enter(run, customer);
        user.Click("RAINBOW");
        var screen = new Vector2(Engine.App.Screen.Width, Engine.App.Screen.Height);
        // The hint has to lie in the customer's part of the screen and not in the middle, where it
        // would cover the other view.
        Assert.True(customer.Camera!.Viewport.Contains(User.CenterOf(user.Find(hint)) / screen));

        // The other player can still steer.
        Keyboard.Press(KeyCode.UpArrow);
        run.Host.Step(0.1f);
        // Direction is what the player's input asks for, so this holds even before the ball has
        // gained speed.
        Assert.NotEqual(Vector3.Zero, other.GetComponent<Ball>()!.Direction);
        // Released before the next keys, so that the other ball doesn't keep rolling through the
        // rest of the test.
        Keyboard.Release(KeyCode.UpArrow);

        user.Press(KeyCode.Escape);
        // Escape works from the inside out: the first press closes the hint, the second the shop,
        // and only the third pauses the game. The clock has to run at scale 1 until then, as the
        // other player is still racing.
        Assert.Equal((false, true, 1), (user.Sees(hint), IsOpen, Engine.App.Clock.Scale));
        user.Press(KeyCode.Escape);
        Assert.Equal((false, 1), (IsOpen, Engine.App.Clock.Scale));
        user.Press(KeyCode.Escape);
        Assert.Equal(0, Engine.App.Clock.Scale);
    }

    [Fact]
    public void Pausing_closes_the_hint_of_a_locked_skin()
    {
        using var run = Play("--players", "2");
        var user = new User(run.Host);
        Enter(run, run.Ball);
        user.Click("RAINBOW");
        user.PressGamepad(GamepadElement.Start);
        run.Host.Step(1);
        // The clock stands still, which shows that the button paused the game and didn't just
        // close the hint.
        Assert.Equal((false, 0), (user.Sees("HINT"), Engine.App.Clock.Scale));
    }

    [Theory, InlineData(true), InlineData(false)]
    public void A_player_is_released_when_the_ball_breaks_or_the_shop_vanishes(bool breaks)
    {
        using var run = Play();
        Enter(run, run.Ball);
        Assert.False(run.Ball.Controllable);

        if (breaks) run.Ball.Kill(Vector3.Up);
        else run.Find("Shop").SceneObject.Active = false;
        // Long enough for a broken ball to be back and alive. The same wait serves the case in
        // which only the shop vanishes.
        run.Host.Step(4);
        Assert.False(IsOpen);
        Assert.True(run.Ball is { Alive: true, Controllable: true });
    }

    /// <summary>The shop doesn't change what marbles may do after the end: in a race they can still roll, in an arena they can't.</summary>
    [Theory]
    [InlineData("Race", 1, true)]
    [InlineData("Race", 2, true)]
    [InlineData("Arena", 1, false)]
    public void The_shop_closes_for_good_when_the_time_is_up(string type, int players, bool rollsOn)
    {
        // The yard is written before the run loads it. Its type decides whether balls may roll on
        // after the end.
        temp.WithYardOf(type, Yard.Start, Yard.Finish, new Yard.Thing("SkinShop", "0,0,6", "1,1,1"));
        using var run = new LevelRun(temp.Path, Yard.Level, "--players", players.ToString());
        var user = new User(run.Host);
        var shop = run.Find("SkinShop 3").Position;
        Enter();
        user.Click("RAINBOW"); // Locked.
        Assert.True(IsOpen && user.Sees("HINT"));

        // Lets the time run out in the normal way during the next steps, while both the shop and
        // the hint are open.
        SceneManager.Find<Timer>()!.Time = 0.01f;
        run.Host.Step(3);
        Assert.Equal((false, false, rollsOn), (IsOpen, user.Sees("HINT"), run.Ball.Controllable));
        // The focus must move from the closed shop to the menu at the end, or keys and gamepad
        // would have nothing to act on.
        Assert.Equal(GoogleIcons.refresh, user.Focused); // The button to play again.

        // Takes the ball out of the shop first, so that coming back counts as a new visit. Even
        // that must not open the shop now.
        run.Ball.GetComponent<Rigidbody>()!.Position = new Vector3(0, BallHeight, 0);
        run.Host.Step(0.5f);
        Enter();
        Assert.False(IsOpen);

        void Enter()
        {
            run.Ball.GetComponent<Rigidbody>()!.Position = shop + new Vector3(0, BallHeight, 0);
            run.Host.Step(1);
        }
    }

    /// <summary>
    /// Includes the secret skins. Call it before the ball enters, so that the shop finds them
    /// unlocked when it opens.
    /// </summary>
    private static void UnlockAll()
    {
        foreach (var skin in Context.Instance.SkinManager.Skins) Context.Instance.SkinManager.UnlockSkin(skin.Name);
    }

    /// <summary>
    /// Places the ball on the shop, x units to the side, and waits a second so that the shop can
    /// open and the camera can arrive. It doesn't check that the shop did open, since some tests
    /// expect it not to.
    /// </summary>
    private static void Enter(LevelRun run, GameEntity ball, float x = 0)
    {
        ball.GetComponent<Rigidbody>()!.Position = run.Find("Shop").Position + new Vector3(x, BallHeight, 0);
        run.Host.Step(1);
    }
}
