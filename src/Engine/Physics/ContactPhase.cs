/*
 * Tells a callback whether its contact begins, continues or has ended.
 */
namespace Rollendra.Engine.Physics;

public enum ContactPhase { Enter, Stay, Exit }
