using Rollendra.Engine.App;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Tweens;

/// <summary>Animates a figure. In each frame and on each layer, the first state whose condition is met poses it.</summary>
public sealed class Animator : Component
{
    public List<AnimatorState> States = [];

    /// <summary>Speed of the animation. 1 is normal.</summary>
    public float Speed = 1;

    /// <summary>Parameters for the conditions of the states. A parameter that was never set counts as 0.</summary>
    public Dictionary<string, double> Parameters = [];

    private readonly Dictionary<int, (AnimatorState State, float Time, long Frame)> playing = [];

    /// <summary>Returns a hash of a state's name. It must not be saved, because it is different in each run of the program.</summary>
    public static int StringToHash(string name) => name.GetHashCode();

    /// <summary>Returns the last state of a layer, or null if none has been played yet.</summary>
    public AnimatorState? CurrentState(int layer) => playing.GetValueOrDefault(layer).State;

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
