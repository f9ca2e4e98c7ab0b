using Rollendra.Engine.App;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Tweens;

/// <summary>Poses a figure in every frame. On each layer this is done by the first state whose condition is met.</summary>
public sealed class Animator : Component
{
    public List<AnimatorState> States = [];

    /// <summary>Seconds of animation per second of game time.</summary>
    public float Speed = 1;

    /// <summary>The values that the states' conditions depend on. A value that was never set counts as 0.</summary>
    public Dictionary<string, double> Parameters = [];

    private readonly Dictionary<int, (AnimatorState State, float Time, long Frame)> playing = [];

    /// <summary>The hash of a name differs from one run of the program to the next, so don't store it.</summary>
    public static int StringToHash(string name) => name.GetHashCode();

    /// <summary>Null until a state of the layer has been played.</summary>
    public AnimatorState? CurrentState(int layer) => playing.GetValueOrDefault(layer).State;

    /// <summary>Poses each layer by the first of its states whose condition holds.</summary>
    protected override void Update()
    {
        foreach (var state in States)
        {
            var lastPlayed = playing.GetValueOrDefault(state.Layer);
            var layerIsPosed = lastPlayed.State is not null && lastPlayed.Frame == Clock.Frame;
            if (layerIsPosed || state.When?.Invoke(this) == false) continue;

            var time = ReferenceEquals(lastPlayed.State, state) ? lastPlayed.Time + Clock.Delta * Speed : 0;
            playing[state.Layer] = (state, time, Clock.Frame);
            state.Pose(this, time);
        }
    }
}
