namespace Rollendra.Game.Objects;

/// <summary>A volume in which balls fall along its own down axis.</summary>
public sealed class GravityZone : PreciseTrigger<Gravity>
{
    public Vector3 Direction => Transform.Rotation * Vector3.Down;

    /// <summary>Repeated in every step: a ball that returns to a checkpoint loses its zones, but may still be inside this one.</summary>
    protected override void OnStay(Gravity gravity) => gravity.Add(this);

    protected override void OnExit(Gravity gravity) => gravity.Remove(this);

    protected override void OnDisable() => ReleaseOccupants();
}
