namespace Rollendra.Engine.App;

/// <summary>Game time, which can be slowed down and paused, and real time.</summary>
public static class Clock
{
    /// <summary>The length of a physics step in game time.</summary>
    public const float StepLength = 0.02f;

    /// <summary>Current game time. During a physics step, this is the time of that step.</summary>
    public static double Time { get; private set; }

    /// <summary>Game time since the last frame; 0 while paused. During a physics step, this is the length of the step.</summary>
    public static float Delta { get; private set; }

    public static double RealTime { get; private set; }

    public static float RealDelta { get; private set; }

    /// <summary>Speed of game time: 1 is real time, 0 pauses it.</summary>
    public static float Scale { get; set; } = 1;

    /// <summary>
    /// Second factor for the speed of game time, set by the replay viewer. It is separate from <see cref="Scale"/>, because pausing and
    /// resuming overwrite that.
    /// </summary>
    public static float Pace { get; set; } = 1;

    /// <summary>Pauses game time until the level is ready. Only a <see cref="TimeSkip"/> still advances it.</summary>
    public static bool IsHeld
    {
        get;
        set
        {
            field = value;
            if (!value) return;

            // A loading scene sets this in Awake(), before the physics steps of the frame. Undo the frame's time, so that none is played.
            frameTime -= Delta;
            Time = frameTime;
            Delta = 0;
        }
    }

    public static long Frame { get; private set; }

    public static bool InPhysicsStep { get; private set; }

    /// <summary>
    /// Number of physics steps in this frame after the first one. Code that steers a body once per frame has to repeat this in each further
    /// step.
    /// </summary>
    public static int ExtraSteps { get; private set; }

    /// <summary>Interpolation factor for drawing: where this frame lies between the last physics step (0) and the next one (1).</summary>
    public static float Blend { get; private set; }

    private static bool isSkipped;

    /// <summary>Game time of the current frame. During physics steps, <see cref="Time"/> has the time of the step instead.</summary>
    private static double frameTime;
    private static double stepTime;

    /// <summary>Returns how long the current frame lasts in game time.</summary>
    private static float CalculateFrameDelta()
    {
        if (isSkipped) return StepLength;
        return IsHeld ? 0 : RealDelta * Scale * Pace;
    }

    /// <summary>Advances the clocks to the next frame.</summary>
    /// <param name="skipped">For a <see cref="TimeSkip"/>: the frame lasts one physics step, whatever the real time.</param>
    internal static void BeginFrame(float realDelta, bool skipped = false)
    {
        isSkipped = skipped;
        ExtraSteps = 0;
        Frame++;
        RealDelta = realDelta;
        RealTime += realDelta;
        Delta = CalculateFrameDelta();
        frameTime += Delta;
        Time = frameTime;
    }

    internal static void BeginStep()
    {
        // EndSteps() resets InPhysicsStep. If it is still set, the frame has already had a step.
        if (InPhysicsStep) ExtraSteps++;
        InPhysicsStep = true;
        stepTime += StepLength;
        Time = stepTime;
        Delta = StepLength;
    }

    internal static void EndSteps(float blend)
    {
        InPhysicsStep = false;
        Blend = blend;
        Time = frameTime;
        Delta = CalculateFrameDelta();
    }

    internal static void Reset()
    {
        Time = 0;
        RealTime = 0;
        frameTime = 0;
        stepTime = 0;
        Delta = 0;
        RealDelta = 0;
        Blend = 0;
        Scale = 1;
        Pace = 1;
        IsHeld = false;
        Frame = 0;
        InPhysicsStep = false;
    }
}
