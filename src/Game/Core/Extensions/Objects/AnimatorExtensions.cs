/*
 * Short forms for animator parameters and state checks. All three kinds of parameter share one
 * table of numbers, so a name holds a single value: after Bools sets true, Ints returns 1 for it.
 */
using Rollendra.Engine.Tweens;

namespace Rollendra.Game.Core;

/// <summary>Gets and sets animator parameters, and checks the current state.</summary>
public static class AnimatorExtensions
{
    public static void Bools(this Animator animator, string name, bool value) => animator.Parameters[name] = value ? 1 : 0;
    public static void Floats(this Animator animator, string name, float value) => animator.Parameters[name] = value;
    public static void Ints(this Animator animator, string name, int value) => animator.Parameters[name] = value;

    /// <summary>
    /// A parameter that was never set reads as 0, here false.
    /// </summary>
    public static bool Bools(this Animator animator, string name) => animator.Parameters.GetValueOrDefault(name) != 0;
    public static float Floats(this Animator animator, string name) => (float)animator.Parameters.GetValueOrDefault(name);
    /// <summary>
    /// The cast drops the fraction, so 2.7 reads as 2.
    /// </summary>
    public static int Ints(this Animator animator, string name) => (int)animator.Parameters.GetValueOrDefault(name);

    public static bool IsInState(this Animator animator, int layer, string name) => animator.CurrentState(layer)?.IsName(name) ?? false;
    /// <summary>
    /// Without a current state, the comparison with null gives false for every hash, even 0.
    /// </summary>
    public static bool IsInState(this Animator animator, int layer, int hash) => animator.CurrentState(layer)?.FullPathHash == hash;
    public static bool IsInState(this Animator animator, string name) => animator.IsInState(0, name);
    public static bool IsInState(this Animator animator, int hash) => animator.IsInState(0, hash);
}
