using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Remembers for two seconds which ball bumped into this one last.</summary>
public sealed class LastTouch : Component
{
    private const float Memory = 2;
    private Routine forgetting;

    public GameEntity? LastContact { get; private set; }

    public void DeleteLastContact() => LastContact = null;

    protected override void OnCollisionExit(Collision collision)
    {
        if (collision.Collider.GetComponent<GameEntity>() is not { } other) return;
        LastContact = other;
        forgetting.Stop();
        forgetting = After(Wait.Seconds(Memory), DeleteLastContact);
    }
}
