using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Tweens;

namespace Rollendra.Game.Objects;

/// <summary>One step of a secret path. It is visible only while a ball is near.</summary>
public sealed class SecretPathBlock : PreciseTrigger<GameEntity>
{
    /// <summary>Set by the template.</summary>
    public List<MeshRenderer> renderers = [];

    /// <summary>The duration of the fade, in seconds.</summary>
    public float duration;

    private Tween? transition;
    private List<BoxCollider>? colliders;

    public event Action<SecretPathBlock>? Enter;
    public event Action<SecretPathBlock>? Exit;

    /// <summary>Enables or disables the colliders. Balls fall through an inactive step, and it doesn't notice them.</summary>
    public bool Active
    {
        set
        {
            colliders ??= GetComponentsInChildren<BoxCollider>(includeInactive: true);
            foreach (var collider in colliders) collider.Enabled = value;
        }
    }

    /// <summary>Hides the step and prepares its fade.</summary>
    public void Setup()
    {
        var fadeGroup = new FadeGroup(renderers) { Alpha = 0 };
        transition = Tween.Run(alpha => fadeGroup.Alpha = alpha, duration).Eased(Ease.OutCubic).Keep().Paused().OwnedBy(this);
    }

    public void Show(bool animate)
    {
        transition?.PlayForward();
        if (!animate) transition?.Complete();
    }

    public void Hide(bool animate)
    {
        transition?.PlayBackwards();
        if (!animate) transition?.Rewind();
    }

    protected override void OnFirstEnter(GameEntity occupant)
    {
        Show(animate: true);
        Enter?.Invoke(this);
    }

    protected override void OnLastExit(GameEntity occupant)
    {
        Hide(animate: true);
        Exit?.Invoke(this);
    }
}
