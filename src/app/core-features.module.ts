import { NgModule } from '@angular/core';

import { AddonModAssignModule } from '@/activities/assign/assign.module';
import { AddonModBBBModule } from '@/activities/bigbluebuttonbn/bbb.module';
import { AddonModBookModule } from '@/activities/book/book.module';
import { AddonModChatModule } from '@/activities/chat/chat.module';
import { AddonModChoiceModule } from '@/activities/choice/choice.module';
import { AddonModDataModule } from '@/activities/data/data.module';
import { AddonModFeedbackModule } from '@/activities/feedback/feedback.module';
import { AddonModFolderModule } from '@/activities/folder/folder.module';
import { AddonModForumModule } from '@/activities/forum/forum.module';
import { AddonModGlossaryModule } from '@/activities/glossary/glossary.module';
import { AddonModH5PActivityModule } from '@/activities/h5pactivity/h5pactivity.module';
import { AddonModLabelModule } from '@/activities/label/label.module';
import { AddonModLessonModule } from '@/activities/lesson/lesson.module';
import { AddonModLtiModule } from '@/activities/lti/lti.module';
import { AddonModPageModule } from '@/activities/page/page.module';
import { AddonModQuizModule } from '@/activities/quiz/quiz.module';
import { AddonModResourceModule } from '@/activities/resource/resource.module';
import { AddonModScormModule } from '@/activities/scorm/scorm.module';
import { AddonModSubsectionModule } from '@/activities/subsection/subsection.module';
import { AddonModSurveyModule } from '@/activities/survey/survey.module';
import { AddonModUrlModule } from '@/activities/url/url.module';
import { AddonModWikiModule } from '@/activities/wiki/wiki.module';
import { AddonModWorkshopModule } from '@/activities/workshop/workshop.module';
import { AddonBlockMyOverviewModule } from '@/blocks/myoverview/myoverview.module';
import { AddonBlockPrivateFilesModule } from '@/blocks/privatefiles/privatefiles.module';
import { AddonBlockRecentlyAccessedItemsModule } from '@/blocks/recentlyaccesseditems/recentlyaccesseditems.module';
import { AddonBlockSearchForumsModule } from '@/blocks/searchforums/searchforums.module';
import { AddonBlockSelfCompletionModule } from '@/blocks/selfcompletion/selfcompletion.module';
import { AddonBlockServerRenderedModule } from '@/blocks/server-rendered/server-rendered.module';
import { AddonBlockSiteMainMenuModule } from '@/blocks/sitemainmenu/sitemainmenu.module';
import { AddonBlockTimelineModule } from '@/blocks/timeline/timeline.module';
import { AddonCalendarModule } from '@/calendar/calendar.module';
import { AddonCourseCompletionModule } from '@/course/completion/completion.module';
import { CoreCourseModule } from '@/course/course.module';
import { CoreGradesModule } from '@/grades/grades.module';
import { CoreCoursesModule } from '@/mainmenu/courses/courses.module';
import { CoreCoursesDashboardModule } from '@/mainmenu/dashboard/dashboard.module';
import { CoreMainMenuHomeModule } from '@/mainmenu/home/home.module';
import { CoreSiteHomeModule } from '@/mainmenu/site-home/site-home.module';
import { AddonMessagesModule } from '@/messaging/messages/messages.module';
import { AddonNotificationsModule } from '@/messaging/notifications/notifications.module';
import { CoreQuestionsModule } from '@/questions/questions.module';
import { CORE_SITE_SCHEMAS } from '@/services/db/schema';
import { AddonPrivateFilesModule } from '@/settings/private-files/private-files.module';
import { CoreSharedFilesModule } from '@/settings/shared-files/shared-files.module';
import { AddonStorageManagerModule } from '@/settings/storage/storage.module';
import { CoreSitePluginsModule } from '@/siteplugins/siteplugins.module';
import { AddonBadgesModule } from '@/social/badges/badges.module';
import { AddonBlogModule } from '@/social/blog/blog.module';
import { CoreCommentsModule } from '@/social/comments/comments.module';
import { AddonNotesModule } from '@/social/notes/notes.module';
import { CorePolicyModule } from '@/social/policy/policy.module';
import { CoreDataPrivacyModule } from '@/social/privacy/privacy.module';
import { CoreRatingModule } from '@/social/rating/rating.module';
import { CoreSearchModule } from '@/social/search/search.module';
import { CoreTagModule } from '@/social/tag/tag.module';
import { CoreContentLinksModule } from '@/ui/choose-site/content-links.module';
import { AddonCompetencyModule } from '@/users/competencies/competency.module';
import { CoreUserParticipantsModule } from '@/users/participants/participants.module';
import { CoreReportBuilderModule } from '@/users/reports/reports.module';
import { CORE_SERVICES_SITE_SCHEMAS } from './core-site-schemas';
import { ZelmarAccountModule } from './zelmar/zelmar-account.module';

/** The features for people who have an account, one line each. They load when the first site is opened. */
@NgModule({
  imports: [
    AddonBadgesModule,
    AddonCalendarModule,
    AddonBlockMyOverviewModule,
    AddonBlockPrivateFilesModule,
    AddonBlockRecentlyAccessedItemsModule,
    AddonBlockSearchForumsModule,
    AddonBlockSelfCompletionModule,
    AddonBlockServerRenderedModule,
    AddonBlockSiteMainMenuModule,
    AddonBlockTimelineModule,
    AddonBlogModule,
    AddonModAssignModule,
    AddonModBBBModule,
    AddonModBookModule,
    AddonModChatModule,
    AddonModChoiceModule,
    AddonModDataModule,
    AddonMessagesModule,
    AddonNotesModule,
    AddonNotificationsModule,
    AddonCompetencyModule,
    AddonCourseCompletionModule,
    AddonModFeedbackModule,
    AddonModFolderModule,
    AddonModForumModule,
    AddonModGlossaryModule,
    AddonModH5PActivityModule,
    AddonModLabelModule,
    AddonModLessonModule,
    AddonModResourceModule,
    AddonModScormModule,
    AddonModSubsectionModule,
    AddonModUrlModule,
    AddonModLtiModule,
    AddonModPageModule,
    AddonModSurveyModule,
    AddonModQuizModule,
    AddonModWikiModule,
    AddonPrivateFilesModule,
    AddonStorageManagerModule,
    AddonModWorkshopModule,
    CoreCommentsModule,
    CoreContentLinksModule,
    CoreCourseModule,
    CoreCoursesDashboardModule,
    CoreCoursesModule,
    CoreDataPrivacyModule,
    CorePolicyModule,
    CoreGradesModule,
    CoreMainMenuHomeModule,
    CoreQuestionsModule,
    CoreRatingModule,
    CoreReportBuilderModule,
    CoreSearchModule,
    CoreSharedFilesModule,
    CoreSiteHomeModule,
    CoreSitePluginsModule,
    CoreUserParticipantsModule,
    CoreTagModule,
    ZelmarAccountModule,
  ],
  providers: [{ provide: CORE_SITE_SCHEMAS, useValue: CORE_SERVICES_SITE_SCHEMAS, multi: true }],
})
export class CoreFeaturesModule {}
