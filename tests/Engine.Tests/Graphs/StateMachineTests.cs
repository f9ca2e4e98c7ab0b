/*
 * Drives a small state machine, a lamp, through its blackboard and the game time that a headless
 * host plays. The tests write values into the blackboard, step the host so that the machine
 * reacts, and then read the current state and the watts. xUnit creates a new instance for each
 * test, so none of them sees the lamp of another.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Graphs;
using Rollendra.Engine.Scene;
using Xunit;

namespace Rollendra.Engine.Tests.Graphs;

public sealed class StateMachineTests : IDisposable
{
    private readonly HeadlessHost host = new();
    private readonly Lamp lamp = new SceneObject("Lamp").AddComponent<Lamp>();

    public void Dispose() => host.Dispose();

    /// <summary>Shines with 60 watts for "seconds" whenever it is "pressed".</summary>
    private sealed class Lamp : StateMachine
    {
        protected override State Build()
        {
            var pressed = Variable<bool>("pressed");
            var dark = State("Dark");
            // Clearing the request on entry keeps the lamp from switching on again as soon as it
            // gets dark.
            var bright = State("Bright", new Call(() => pressed.Value = false), new Hold<int>(Variable<int>("watts"), 60));
            bright.After(Variable<float>("seconds"), dark);
            return dark.When(() => pressed.Value, bright);
        }
    }

    private int Watts => lamp.Blackboard.Get<int>("watts");

    /// <summary>Switches the lamp on for a second through its blackboard, and plays 0.1 s.</summary>
    private void Press()
    {
        lamp.Blackboard.Set("seconds", 1f);
        lamp.Blackboard.Set("pressed", true);
        host.Step(0.1f);
    }

    [Fact]
    public void States_change_with_the_blackboard_and_after_their_game_time()
    {
        host.Step(1);
        Assert.Equal("Dark", lamp.Current!.Name);

        // The pause of 5 s doesn't count.
        Press();
        Clock.Scale = 0;
        host.Step(5);
        Clock.Scale = 1;
        // At most 0.9 s of game time have now passed in Bright. The 0.2 s below reach the 1 s that
        // Press set.
        host.Step(0.8f);
        Assert.Equal(("Bright", 60), (lamp.Current.Name, Watts));
        host.Step(0.2f);
        Assert.Equal(("Dark", 0), (lamp.Current.Name, Watts));
    }

    [Fact]
    public void Deactivating_the_object_resets_the_state_machine()
    {
        Press();
        lamp.SceneObject.Active = false;
        // There is no step before this check: deactivating ends the hold on the watts at once.
        Assert.Equal(0, Watts);
        lamp.SceneObject.Active = true;
        host.Step();
        Assert.Equal("Dark", lamp.Current!.Name);
    }

    [Fact]
    public void A_copy_gets_the_values_and_their_types_in_a_blackboard_of_its_own()
    {
        lamp.Blackboard.Set("seconds", 3f);
        var twin = Copies.Make(lamp);
        lamp.Blackboard.Set("seconds", 4f);

        Assert.Equal(3, twin.Blackboard.Get<float>("seconds"));
        // The value was stored as a float, and reading it as an int throws instead of converting
        // it.
        Assert.Throws<InvalidCastException>(() => twin.Blackboard.Get<int>("seconds"));
    }
}
