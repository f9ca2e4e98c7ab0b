namespace Rollendra.Game.Objects;

/// <summary>A volume in which balls fall along its own down axis.</summary>
public sealed class GravityZone : PreciseTrigger<Gravity>
{
    public Vector3 Direction => Transform.Rotation * Vector3.Down;

    /// <summary>Again and again: a ball that comes back begins without zones, and may never have left this one.</summary>
    protected override void OnStay(Gravity gravity) => gravity.Add(this);

    protected override void OnExit(Gravity gravity) => gravity.Remove(this);

    protected override void OnDisable() => ReleaseOccupants();
}
