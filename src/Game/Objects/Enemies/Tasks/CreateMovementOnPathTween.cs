using Rollendra.Engine.Graphs;
using Rollendra.Engine.Tweens;

namespace Rollendra.Game.Objects;

/// <summary>Creates a tween that moves the agent along a path, at constant speed unless eased. Another task has to play it.</summary>
public sealed class CreateMovementOnPathTween : ActionTask
{
    public required Parameter<List<Vector3>> Path;
    public required Parameter<float> Duration;
    public required Variable<Tween?> CreatedTween;

    protected override void OnExecute()
    {
        Vector3[] points = [.. Path.Value];
        var walked = new float[points.Length];
        for (var i = 1; i < points.Length; i++) walked[i] = walked[i - 1] + points[i].Distance(points[i - 1]);

        CreatedTween.Value = Tween.Run(progress => Place(points, walked, progress), Duration.Value).Paused().For(Owner);
        EndAction();
    }

    private void Place(Vector3[] points, float[] walked, float progress)
    {
        for (var i = 1; i < points.Length; i++)
        {
            var from = walked[i - 1];
            var to = walked[i];
            var way = progress * walked[^1];
            if (way < from || way > to) continue;
            Transform.Position = Vector3.Lerp(points[i - 1], points[i], to > from ? (way - from) / (to - from) : 0);
            return;
        }
    }
}
