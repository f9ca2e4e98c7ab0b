using Rollendra.Game.Race;

namespace Rollendra.Game.Objects;

/// <summary>An effect that is shown above a ball and follows it.</summary>
public abstract class EffectAnimation : Component
{
    protected GameEntity? entity;
    protected bool attached;

    public abstract bool FaceCamera { get; }

    /// <summary>Height above the center of the ball.</summary>
    public abstract float Offset { get; }

    public abstract void Show();

    public abstract void Hide();

    public void Attach(GameEntity entity)
    {
        this.entity = entity;
        if (FaceCamera) SceneObject.AddComponent<LookAtCamera>().Camera = CameraManager.Instance?[entity.Owner.Slot];
        attached = true;
        Show();
    }

    public void Detach() => Hide();

    protected override void Update()
    {
        if (entity is { IsAlive: true }) Transform.Position = entity.Transform.Position + Vector3.Up * Offset;
    }
}
