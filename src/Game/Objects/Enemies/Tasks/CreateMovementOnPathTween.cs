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
        var distances = new float[points.Length];
        for (var i = 1; i < points.Length; i++) distances[i] = distances[i - 1] + points[i].Distance(points[i - 1]);

        CreatedTween.Value = Tween.Run(progress => MoveTo(points, distances, progress), Duration.Value).Paused().OwnedBy(Owner);
        EndAction();
    }

    /// <param name="distances">Distance of each point from the start, along the path.</param>
    /// <param name="progress">Position along the path, from 0 to 1.</param>
    private void MoveTo(Vector3[] points, float[] distances, float progress)
    {
        for (var i = 1; i < points.Length; i++)
        {
            var from = distances[i - 1];
            var to = distances[i];
            var travelled = progress * distances[^1];
            if (travelled < from || travelled > to) continue;
            Transform.Position = Vector3.Lerp(points[i - 1], points[i], to > from ? (travelled - from) / (to - from) : 0);
            return;
        }
    }
}
