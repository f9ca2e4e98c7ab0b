/*
 * Checks two kinds of trigger and the callbacks for clicks and destruction. Small nested triggers
 * write each callback into a list of calls, which the tests compare with the expected order.
 * MultiTrigger is driven by real colliders moved through the physics, while PreciseTrigger gets
 * its stay messages by hand and evaluates them when the host steps. Scene objects need a running
 * HeadlessHost, so each test creates it first.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Rollendra.Game.Core;
using Xunit;

namespace Rollendra.Game.Tests.Core;

public class TriggerTests
{
    private sealed class Marble : Component;

    private sealed class Zone : PreciseTrigger<Marble>
    {
        [NotStored] public readonly List<string> Calls = [];
        /// <summary>
        /// Stands in for the physics: the order of the arguments is the order in which the trigger
        /// notices the colliders.
        /// </summary>
        public void Stay(params Collider[] inside) => Array.ForEach(inside, OnTriggerStay);
        protected override void OnEnter(Marble occupant) => Calls.Add("enter " + occupant.Name);
        protected override void OnExit(Marble occupant) => Calls.Add("exit " + occupant.Name);
        protected override void OnFirstEnter(Marble occupant) => Calls.Add("first " + occupant.Name);
        protected override void OnLastExit(Marble occupant) => Calls.Add("last " + occupant.Name);
    }

    private sealed class Gate : MultiTrigger<Marble>
    {
        [NotStored] public readonly List<string> Calls = [];
        protected override void OnFirstEnter(Collider other) => Calls.Add("first " + other.Name);
        protected override void OnLastExit(Collider other) => Calls.Add("last " + other.Name);
    }

    /// <summary>
    /// The Marble is what makes the collider count as an occupant. There is no rigidbody yet, so a
    /// test that needs one adds it.
    /// </summary>
    private static SphereCollider Ball(string name)
    {
        var ball = new SceneObject(name);
        ball.AddComponent<Marble>();
        return ball.AddComponent<SphereCollider>();
    }

    [Fact]
    public void A_trigger_reports_the_first_to_enter_and_the_last_to_leave()
    {
        using var host = new HeadlessHost();
        var gate = new SceneObject().AddComponent<Gate>();
        gate.SceneObject.AddComponent<BoxCollider>().IsTrigger = true;
        // The stranger has a collider but no Marble, so it must not be counted or reported.
        SphereCollider[] balls = [Ball("a"), Ball("b"), new SceneObject("stranger").AddComponent<SphereCollider>()];
        foreach (var ball in balls)
        {
            // Kinematic bodies stay where the test puts them instead of falling.
            ball.SceneObject.AddComponent<Rigidbody>().IsKinematic = true;
            ball.Transform.Position = Vector3.Up * 9;
        }

        MoveInTurn(Vector3.Zero);
        gate.Occupants.Clear(); // This only changes a copy.
        // Three colliders are inside, but only two belong to marbles.
        Assert.Equal(2, gate.Occupants.Count);
        MoveInTurn(Vector3.Up * 9);
        Assert.Equal(["first a", "last b"], gate.Calls);

        // A step after each move fixes the order of entering and leaving. The stranger leaves
        // after b, so "last b" also shows that it doesn't keep the gate occupied.
        void MoveInTurn(Vector3 position)
        {
            foreach (var ball in balls)
            {
                ball.Transform.Position = position;
                host.Step(0.1f);
            }
        }
    }

    [Fact]
    public void A_trigger_reports_who_enters_and_leaves()
    {
        using var host = new HeadlessHost();
        var zone = new SceneObject().AddComponent<Zone>();
        var a = Ball("a");
        var b = Ball("b");
        var ghost = Ball("ghost");
        // With two colliders inside, a must still be reported as a single occupant.
        var secondOfA = a.SceneObject.AddComponent<BoxCollider>();
        // A collider that is itself a trigger is ignored, so ghost never shows up in the calls.
        ghost.IsTrigger = true;

        // "first b": b was noticed first in the empty trigger. "last b": b was the last one inside.
        void StepWith(string expectedCalls, params Collider[] inside)
        {
            // The stay messages must come before the step, which compares them with the occupants
            // of the step before. Whoever isn't named again has left.
            zone.Stay(inside);
            host.Step();
            Assert.Equal(expectedCalls, string.Join(", ", zone.Calls));
            zone.Calls.Clear();
        }

        StepWith("");
        StepWith("enter b, enter a, first b", b, secondOfA, a, ghost);
        StepWith("", a, b);
        StepWith("exit b", a);
        // Entering is reported before leaving, so the zone isn't empty in between and neither
        // "first" nor "last" is called.
        StepWith("enter b, exit a", b);
        // A destroyed occupant sends no more messages, yet its exit must be reported and its name
        // still be readable.
        EngineObject.DestroyNow(b.SceneObject);
        StepWith("exit b, last b");
        StepWith("");
    }

    [Fact]
    public void Listeners_hear_of_clicks_on_their_own_object()
    {
        using var host = new HeadlessHost();
        var item = new SceneObject();
        var parent = new SceneObject();
        item.Transform.SetParent(parent.Transform);
        var calls = new List<string>();
        parent.GetOrAddComponent<OnPointerClickCallback>().OnPointerClickEvent += _ => calls.Add("parent");

        // Clicks aren't passed on to the parent.
        item.Click();

        item.GetOrAddComponent<OnPointerClickCallback>().OnPointerClickEvent += _ => calls.Add("click");
        item.GetOrAddComponent<OnDestroyCallback>().OnDestroyEvent += () => calls.Add("gone");
        item.Click();
        item.GetOrAddComponent<EventTrigger>().Click(_ => calls.Add("trigger")); // only adds a listener
        item.Click();
        EngineObject.DestroyNow(item);
        // The first click finds no listener on the item, the second adds "click", and the third
        // adds "click" and "trigger". Destroying the item adds "gone", and "parent" never appears.
        Assert.Equal(["click", "click", "trigger", "gone"], calls);
    }
}
