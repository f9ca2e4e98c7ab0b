using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Pulls the balls in its volume towards itself. The closer the ball, the stronger the pull.</summary>
public sealed class ForcePoint : Component
{
    [field: Stored] public float Force { get; set; }
    [field: Stored] public float Range { get; set; }

    /// <summary>Whether balls are pulled. Independent of the component's own Enabled.</summary>
    [field: Stored] public new bool Enabled { get; set; }

    protected override void OnTriggerStay(Collider other)
    {
        if (!Enabled || Range <= 0 || other.GetComponent<GameEntity>() is null) return;

        var toPoint = Transform.Position - other.Transform.Position;
        var strength = Math.Clamp(1 - toPoint.Length / Range, 0, 1);
        other.GetComponent<Rigidbody>()?.AddForce(toPoint.Normalized * (strength * Force));
    }
}
