using Rollendra.Engine.App;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Tweens;

/// <summary>Poses a figure in every frame: on each layer by the first of its states that is wanted.</summary>
public sealed class Animator : Component
{
    public List<AnimatorState> States = [];

    /// <summary>Seconds of animation in a second of game time.</summary>
    public float Speed = 1;

    /// <summary>What the states go by. One that was never set is 0.</summary>
    public Dictionary<string, double> Parameters = [];

    private readonly Dictionary<int, (AnimatorState State, float Time, long Frame)> playing = [];

    /// <summary>The same for equal names while the program runs; not to be stored.</summary>
    public static int StringToHash(string name) => name.GetHashCode();

    /// <summary>None until a state of that layer has been wanted.</summary>
    public AnimatorState? CurrentState(int layer) => playing.GetValueOrDefault(layer).State;

    protected override void Update()
    {
        foreach (var state in States)
        {
            var last = playing.GetValueOrDefault(state.Layer);
            var layerIsPosed = last.State is not null && last.Frame == Clock.Frame;
            if (layerIsPosed || state.When?.Invoke(this) == false) continue;

            var time = ReferenceEquals(last.State, state) ? last.Time + Clock.Delta * Speed : 0;
            playing[state.Layer] = (state, time, Clock.Frame);
            state.Pose(this, time);
        }
    }
}
