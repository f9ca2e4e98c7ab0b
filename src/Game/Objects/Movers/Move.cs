using Rollendra.Engine.Tweens;

namespace Rollendra.Game.Objects;

/// <summary>Slides a block along a way that is measured in its parent's directions.</summary>
public sealed class Move : TranslateTween
{
    protected override void Start()
    {
        Target.value = Transform.Position;
        base.Start();
    }

    protected override IEnumerable<Tween> getTween()
    {
        var way = Transform.Parent!.TransformDirection(Distance);
        for (var axis = 0; axis < 3; axis++)
            if (way[axis] != 0) yield return Slide(axis, Transform.Position[axis] + way[axis]);
    }

    private Tween Slide(int axis, float end) => Tween.To(
        () => Target.value[axis],
        value =>
        {
            Target.value[axis] = value;
            Body.MoveTo(Target.value, Transform.Rotation);
        },
        end,
        Duration).Eased(Ease.Linear);
}
