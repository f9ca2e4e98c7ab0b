using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Objects;

/// <summary>Animates a catapult: its keys spin during a throw and turn back while it reloads, and its arm quivers when it stops.</summary>
public sealed class CatapultLook : Component
{
    private const float Whirling = -1400, Winding = 600;

    /// <summary>Set by the template.</summary>
    public Catapult catapult = null!;
    public Transform keys = null!;
    public Jiggle quiver = null!;
    public ParticleSystem stars = null!;

    private float turned;

    protected override void Awake() => catapult.OnPhase += Answer;

    private void Answer(Catapult.Phase phase)
    {
        if (phase == Catapult.Phase.Catching) quiver.Play();
        if (phase != Catapult.Phase.Resting) return;
        quiver.Play(-Transform.Forward);
        stars.Transform.Position = catapult.cup.Position;
        stars.Emit(14);
    }

    protected override void Update()
    {
        if (catapult.Doing is Catapult.Phase.Ready or Catapult.Phase.Resting) return;
        turned = (turned + (catapult.Doing == Catapult.Phase.Reloading ? Winding : Whirling) * Clock.Delta) % 360;
        keys.LocalRotation = Quaternion.AngleAxis(turned, Vector3.Right);
    }
}
