using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Tweens;

namespace Rollendra.Game.Objects;

/// <summary>A stepping pad in front of a secret area. It is visible only while a ball is near, and solid only while active.</summary>
public sealed class SecretAreaTrigger : PreciseTrigger<GameEntity>
{
    /// <summary>Set by the template.</summary>
    public List<MeshRenderer> MeshRenderers = [];

    /// <summary>The duration of the fade, in seconds.</summary>
    public float Duration;

    private FadeGroup? fadeGroup;
    private Tween? fade;

    public event Action<SecretAreaTrigger>? Enter;
    public event Action<SecretAreaTrigger>? Exit;

    public bool Active
    {
        get;
        set
        {
            field = value;
            foreach (var collider in GetComponentsInChildren<BoxCollider>()) collider.Enabled = value;
        }
    }

    protected override void Start() => fadeGroup = new FadeGroup(MeshRenderers) { Alpha = 0 };

    protected override void OnFirstEnter(GameEntity occupant)
    {
        if (!Active) return;
        FadeTo(1);
        Enter?.Invoke(this);
    }

    protected override void OnLastExit(GameEntity occupant)
    {
        FadeTo(0);
        Exit?.Invoke(this);
    }

    private void FadeTo(float alpha)
    {
        fade?.Kill();
        fade = Tween.To(() => fadeGroup!.Alpha, value => fadeGroup!.Alpha = value, alpha, Duration)
            .Eased(Ease.OutCubic).On(TweenClock.Real).OwnedBy(this);
    }
}
