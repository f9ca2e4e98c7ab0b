using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Objects;

/// <summary>Animates a catapult: its wind-up keys spin during a throw and turn back while it reloads, and its arm quivers.</summary>
public sealed class CatapultLook : Component
{
    /// <summary>Speed of the wind-up keys during a throw and while reloading, in degrees per second.</summary>
    private const float ThrowingSpeed = -1400, ReloadingSpeed = 600;
    private const int StarsPerThrow = 14;

    /// <summary>Set by the template.</summary>
    public Catapult catapult = null!;
    public Transform windUpKeys = null!;
    public Jiggle armWobble = null!;
    public ParticleSystem stars = null!;

    private float keyAngle;

    protected override void Awake() => catapult.OnPhase += ShowPhase;

    private void ShowPhase(Catapult.Phase phase)
    {
        if (phase == Catapult.Phase.Catching) armWobble.Play();
        if (phase != Catapult.Phase.Resting) return;
        armWobble.Play(-Transform.Forward);
        stars.Transform.Position = catapult.cup.Position;
        stars.Emit(StarsPerThrow);
    }

    protected override void Update()
    {
        if (catapult.CurrentPhase is Catapult.Phase.Ready or Catapult.Phase.Resting) return;
        var speed = catapult.CurrentPhase == Catapult.Phase.Reloading ? ReloadingSpeed : ThrowingSpeed;
        keyAngle = (keyAngle + speed * Clock.Delta) % 360;
        windUpKeys.LocalRotation = Quaternion.AngleAxis(keyAngle, Vector3.Right);
    }
}
