namespace Rollendra.Game.Objects;

/// <summary>Keeps its object at an offset from a target, without rotating with it. Destroys the object together with the target.</summary>
public sealed class PinPosition : Component
{
    public SceneObject? target;
    public Vector3 position;

    /// <summary>In degrees.</summary>
    public Vector3 rotation;
    public Vector3 scale = Vector3.One;

    protected override void Start() => Transform.SetParent(null);

    protected override void Update()
    {
        if (target is not { IsAlive: true })
        {
            DestroyLater(SceneObject);
            return;
        }

        Transform.SetPositionAndRotation(target.Transform.Position + position, Quaternion.Euler(rotation));
        Transform.LocalScale = scale;
    }
}
