using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>The stream of air in front of a fan, along its own x axis.</summary>
public sealed class FanForceZone : Component, IBlockResized
{
    /// <summary>Levels store these names, so don't rename the members.</summary>
    public enum Shape { Square, Circle }

    public BoxCollider collider = null!;
    public Wind wind = null!;

    [Stored] private float length = 6;
    [Stored] private float radius = 1;
    [Stored] private float force;

    [field: Stored] public Shape AreaShape { get; set; }

    /// <summary>How the force fades with the distance from the fan. Unset means that it doesn't fade.</summary>
    [field: Stored] public Ease Falloff { get; set; }

    public float Force
    {
        get => force;
        set
        {
            force = value;
            ShowWind();
        }
    }

    public float Length
    {
        get => length;
        set
        {
            length = value;
            UpdateColliderSize();
        }
    }

    /// <summary>Half the width of the stream.</summary>
    public float Radius
    {
        get => radius;
        set
        {
            radius = value;
            UpdateColliderSize();
        }
    }

    protected override void Start() => UpdateColliderSize();

    public void UpdateColliderSize()
    {
        collider.Center = new Vector3(length * 0.5f, 0, 0);
        collider.Size = new Vector3(length, 2 * radius, 2 * radius);
        ShowWind();
    }

    public void OnResized() => ShowWind();

    private void ShowWind()
    {
        // A mirrored fan draws balls in, and so does one with a negative force.
        var drawsIn = Vector3.Dot(Transform.TransformVector(Vector3.Right), Transform.Right * force) < 0;
        wind.Blow(new Vector3(drawsIn ? length : 0, 0, 0), Vector3.Right * force, radius, length);
    }

    protected override void OnTriggerStay(Collider other)
    {
        if (other.GetComponent<GameEntity>() is null || other.GetComponent<Rigidbody>() is not { } body) return;

        var localPosition = Transform.InverseTransformPoint(other.Transform.Position);
        if (AreaShape == Shape.Circle && !IsInCylinder(localPosition)) return;

        var strength = Falloff == Ease.Unset ? 1 : Falloff.Evaluate(1 - localPosition.x / length);
        body.AddForce(Transform.Right * (force * strength));
    }

    private bool IsInCylinder(Vector3 point) =>
        point.y * point.y + point.z * point.z <= radius * radius && point.x > 0 && point.x < length;
}
