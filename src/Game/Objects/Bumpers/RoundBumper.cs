using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>A solid bumper that throws balls back from where they touch it.</summary>
public sealed class RoundBumper : Bumper
{
    protected override void OnCollisionEnter(Collision collision) => ThrowBack(collision);
}
